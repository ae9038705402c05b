/** Puts words together, such as "data Burst beam 5" to dataBurstBeam5. MATLAB takes no other characters in a name. */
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
