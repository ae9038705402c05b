import { WebGLRenderer } from 'three';

/** Returns undefined if the browser has no WebGL. The element then shows a message instead of an empty box. */
export function createRenderer(element: HTMLElement): WebGLRenderer | undefined {
  try {
    return new WebGLRenderer({ antialias: true, alpha: true });
  } catch (error) {
    console.warn('There is no WebGL', error);
    const notice = document.createElement('div');
    notice.textContent =
      "This 3D view can't be shown because WebGL is not available. Update the browser and the graphics driver.";
    notice.style.cssText =
      'display:grid;place-content:center;height:100%;padding:16px;box-sizing:border-box;text-align:center';
    element.replaceChildren(notice);
    return undefined;
  }
}
