import { onBeforeUnmount, onMounted, type Ref } from 'vue';

const GAP_PX = 12;
/** Narrower cards would cut off their values. On wider cards, the values would be too far from their names. */
const MIN_WIDTH_PX = 380;
const MAX_WIDTH_PX = 840;

/** Returns the total height if each card is added to the shortest column. */
function packedHeight(cards: readonly HTMLElement[], columnCount: number): number {
  const columns = new Array<number>(columnCount).fill(0);
  for (const card of cards) columns[columns.indexOf(Math.min(...columns))] += card.offsetHeight + GAP_PX;
  return Math.max(...columns);
}

/**
 * Packs cards of different heights into a grid whose rows are one pixel high. The digits grow with the width of their card,
 * so the grid has no more columns than needed to show all cards without scrolling.
 */
export function usePackedCards(grid: Readonly<Ref<HTMLElement | null>>): void {
  let frame = 0;
  /** The widest grid so far with these cards. A narrower grid, beside an open drawer, doesn't enlarge the digits. */
  let widest = { cardCount: 0, gridWidth: 0, cardWidth: MAX_WIDTH_PX };

  function arrange(): void {
    frame = 0;
    const { style, children, clientWidth, parentElement } = grid.value!;
    const cards = ([...children] as HTMLElement[]).filter((card) => card.offsetHeight > 0);
    const most = Math.max(1, Math.min(cards.length, Math.floor(clientWidth / MIN_WIDTH_PX)));
    const isWidest = clientWidth >= widest.gridWidth || cards.length !== widest.cardCount;
    const cardWidth = isWidest ? MAX_WIDTH_PX : widest.cardWidth;
    let count = Math.min(most, Math.ceil(clientWidth / cardWidth));
    const setColumns = () => (style.gridTemplateColumns = `repeat(${count}, minmax(0, ${cardWidth}px))`);
    setColumns();
    while (count < most && packedHeight(cards, count) > parentElement!.clientHeight) {
      count++;
      setColumns();
    }
    if (isWidest && cards[0]) {
      widest = { cardCount: cards.length, gridWidth: clientWidth, cardWidth: cards[0].offsetWidth };
    }
    const heights = cards.map((card) => card.offsetHeight);
    cards.forEach((card, index) => (card.style.gridRowEnd = `span ${heights[index] + GAP_PX}`));
  }

  const observer = new ResizeObserver(() => {
    frame ||= requestAnimationFrame(arrange);
  });
  const additions = new MutationObserver((changes) => {
    for (const card of changes.flatMap(({ addedNodes }) => [...addedNodes])) {
      if (card instanceof Element) observer.observe(card);
    }
  });
  onMounted(() => {
    for (const element of [grid.value!.parentElement!, ...grid.value!.children]) observer.observe(element);
    additions.observe(grid.value!, { childList: true });
  });
  onBeforeUnmount(() => {
    observer.disconnect();
    additions.disconnect();
    cancelAnimationFrame(frame);
  });
}
