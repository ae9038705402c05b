/** Returns an SVG that is twice as wide and high as `size`: an arrowhead along the heading, or a dot without a heading. */
export function markerSvg(color: string, size: number, heading?: number): string {
  const shape =
    heading === undefined
      ? `<circle cx="560" cy="560" r="280" fill="${color}"/>`
      : `<path d="M280 0 560 560 280 440 0 560Z" fill="${color}" transform="translate(280 280) rotate(${heading} 280 280)"/>`;
  return `<svg xmlns="http://www.w3.org/2000/svg" width="${2 * size}" height="${2 * size}" viewBox="0 0 1120 1120">${shape}</svg>`;
}

function elementOf(svg: string): HTMLElement {
  const element = document.createElement('div');
  element.innerHTML = svg;
  element.style.lineHeight = '0'; // no space for descenders below the image
  return element;
}

export function circleMarkerElement(color: string, size: number): HTMLElement {
  const radius = size / 2;
  return elementOf(
    `<svg xmlns="http://www.w3.org/2000/svg" width="${size}" height="${size}"><circle cx="${radius}" cy="${radius}" r="${radius}" fill="${color}"/></svg>`,
  );
}

/** Returns an element that shows `markerSvg`. */
export function headingMarkerElement(color: string, size: number, heading?: number): HTMLElement {
  return elementOf(markerSvg(color, size, heading));
}
