import { cancelFrame, requestFrame, type Frame } from './frames';
import { onPixelRatioChange } from './pixel-ratio';

/** The element in which a chart draws. It fills the container of the chart. Drawing waits until the element is visible. */
export class Screen {
  readonly element = document.createElement('div');
  width = 0;
  height = 0;
  #isSeen = true;
  #isWaiting = false;
  readonly #resizes: ResizeObserver;
  readonly #appearances: IntersectionObserver;
  readonly #stopRatio: () => void;

  constructor(
    container: HTMLElement,
    private readonly frame: Frame,
    private readonly onResize: () => void,
  ) {
    this.element.style.cssText =
      'position:absolute;inset:0;overflow:hidden;touch-action:pan-y;user-select:none';
    // The screen is positioned absolutely, which works only in a positioned container.
    if (getComputedStyle(container).position === 'static') container.style.position = 'relative';
    container.append(this.element);
    this.#measure();
    this.#resizes = new ResizeObserver(() => this.#measure());
    this.#resizes.observe(this.element);
    this.#appearances = new IntersectionObserver(
      (entries) => {
        this.#isSeen = entries.at(-1)!.isIntersecting;
        if (this.#isWaiting) this.request();
      },
      { rootMargin: '100px' }, // drawn shortly before it scrolls into view
    );
    this.#appearances.observe(this.element);
    this.#stopRatio = onPixelRatioChange(onResize);
  }

  get ratio(): number {
    return window.devicePixelRatio || 1;
  }

  get canBeSeen(): boolean {
    return this.#isSeen && this.width > 0 && this.height > 0;
  }

  /** Requests a drawing in the next display frame, or as soon as the chart is visible. */
  request(): void {
    this.#isWaiting = !this.canBeSeen;
    if (!this.#isWaiting) requestFrame(this.frame);
  }

  dispose(): void {
    cancelFrame(this.frame);
    this.#resizes.disconnect();
    this.#appearances.disconnect();
    this.#stopRatio();
    this.element.remove();
  }

  #measure(): void {
    const { clientWidth, clientHeight } = this.element;
    if (clientWidth === this.width && clientHeight === this.height) return;
    this.width = clientWidth;
    this.height = clientHeight;
    this.onResize();
    if (this.#isWaiting) this.request();
  }
}
