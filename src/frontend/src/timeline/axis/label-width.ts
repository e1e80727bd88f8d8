/** That of `text-sm`, in which the words stand beside their dots. */
const SIZE_PX = 13;

let surface: CanvasRenderingContext2D | null = null;
/** The places are reckoned anew with each step of a move. */
const known = new Map<string, number>();

/** How wide a text is drawn in its usual size. Letters of some scripts are twice as wide as others. */
export function labelWidth(text: string): number {
  let width = known.get(text);
  if (width === undefined) {
    surface ??= document.createElement('canvas').getContext('2d')!;
    surface.font = `${SIZE_PX}px ${getComputedStyle(document.body).fontFamily}`;
    width = surface.measureText(text).width;
    known.set(text, width);
  }
  return width;
}
