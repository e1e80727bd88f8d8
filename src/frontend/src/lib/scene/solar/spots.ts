import { CanvasTexture } from 'three';

export type Canvas = { element: HTMLCanvasElement; context: CanvasRenderingContext2D };

export function createCanvas(width: number, height: number): Canvas {
  const element = document.createElement('canvas');
  element.width = width;
  element.height = height;
  return { element, context: element.getContext('2d')! };
}

const SIZE = 64;

const spots = new Map<string, HTMLCanvasElement>();

/** A spot of light in a colour, which fades out to its edge. */
export function getFaculaSpotCanvas(color: string): HTMLCanvasElement {
  const known = spots.get(color);
  if (known) return known;
  const spot = paintSpot([
    [0, color],
    [1, 'rgba(0,0,0,0)'],
  ]);
  spots.set(color, spot);
  return spot;
}

let glow: CanvasTexture | null = null;

/** The glow around things. It is white, so that each sprite can give it a colour of its own. */
export function getGlowSpriteTexture(): CanvasTexture {
  glow ??= new CanvasTexture(
    paintSpot([
      [0, 'rgba(255,255,255,1)'],
      [0.4, 'rgba(255,255,255,0.6)'],
      [1, 'rgba(255,255,255,0)'],
    ]),
  );
  return glow;
}

function paintSpot(stops: [place: number, color: string][]): HTMLCanvasElement {
  const { element, context } = createCanvas(SIZE, SIZE);
  const middle = SIZE / 2;
  const gradient = context.createRadialGradient(middle, middle, 0, middle, middle, middle);
  for (const [place, color] of stops) gradient.addColorStop(place, color);
  context.fillStyle = gradient;
  context.fillRect(0, 0, SIZE, SIZE);
  return element;
}
