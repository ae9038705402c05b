/**
 * Joins words: "data Burst beam 5" becomes "dataBurstBeam5". MATLAB accepts only letters, digits and underscores in
 * names.
 */
export function camelCase(text: string, { keepsCapitals = false } = {}): string {
  const words = text.split(/[^A-Za-z0-9_]+/).filter(Boolean);
  return words
    .map((word, index) => {
      const plain = !keepsCapitals && word === word.toUpperCase() ? word.toLowerCase() : word;
      const first = plain.charAt(0);
      return (index === 0 ? first.toLowerCase() : first.toUpperCase()) + plain.slice(1);
    })
    .join('');
}
