const USUAL_SIZE_PX = 16;

/** How much larger than usual somebody has their text, by a setting of their system or browser. */
export function readTextScale(): number {
  return Number.parseFloat(getComputedStyle(document.documentElement).fontSize) / USUAL_SIZE_PX;
}
