import { CanvasTexture, RepeatWrapping, SRGBColorSpace } from 'three';
import { createSeededNoise } from '../seeded-noise.js';
import { seededRandom } from '../seeded-random.js';
import type { SunParams } from './sphere-data.js';
import { type Canvas, createCanvas, getFaculaSpotCanvas } from './spots.js';

const WIDTH = 512;
const HEIGHT = 256;

const DARK = [115, 20, 5];
const MID = [255, 140, 31];
const HOT = [255, 237, 191];
const FACULA_COLOR = '#fff6d0';

let lastField: { key: string; values: Float32Array } | null = null;
let lastTexture: { key: string; texture: CanvasTexture } | null = null;

/** The surface of the sun. The last one is kept, since it takes long to compute. */
export function buildSunTexture(seed: string, { keystones, faculae, contrast }: Omit<SunParams, 'glow'>) {
  const key = [seed, keystones, faculae, contrast].join('|');
  if (lastTexture?.key === key) return lastTexture.texture;

  const canvas = createCanvas(WIDTH, HEIGHT);
  // The more statements Lumora has made about herself, the finer the pattern.
  paintPlasma(canvas, buildPlasmaField(seed, 5 + Math.min(4, keystones / 40)), contrast);
  paintFaculae(canvas, seed, faculae);
  paintGlow(canvas);

  const texture = new CanvasTexture(canvas.element);
  texture.wrapS = RepeatWrapping;
  texture.colorSpace = SRGBColorSpace;
  lastTexture = { key, texture };
  return texture;
}

/** The pattern of the sun's surface: a value for each pixel, row by row from the north pole. */
function buildPlasmaField(seed: string, frequency: number): Float32Array {
  const key = `${seed}|${frequency}`;
  if (lastField?.key === key) return lastField.values;

  const { fbm } = createSeededNoise(`${seed}:plasma`);
  const values = new Float32Array(WIDTH * HEIGHT);
  for (let row = 0; row < HEIGHT; row++) {
    const fromPole = (row / HEIGHT) * Math.PI;
    const y = Math.cos(fromPole);
    for (let column = 0; column < WIDTH; column++) {
      const azimuth = (column / WIDTH) * 2 * Math.PI;
      const x = Math.sin(fromPole) * Math.cos(azimuth);
      const z = Math.sin(fromPole) * Math.sin(azimuth);
      values[row * WIDTH + column] =
        fbm(3 * x, 3 * y, 3 * z, 4) + 0.45 * fbm(frequency * x, frequency * y + 7.3, frequency * z, 3);
    }
  }
  lastField = { key, values };
  return values;
}

function paintPlasma({ context }: Canvas, field: Float32Array, contrast: number): void {
  const image = context.createImageData(WIDTH, HEIGHT);
  field.forEach((value, pixel) => {
    const raw = Math.min(Math.max((1.35 * value + 0.8) / 1.45, 0), 1);
    const energy = 0.82 + (raw * raw * (3 - 2 * raw) - 0.82) * contrast;
    const heat = energy ** 3;
    for (let channel = 0; channel < 3; channel++) {
      const base = DARK[channel]! + (MID[channel]! - DARK[channel]!) * energy;
      image.data[pixel * 4 + channel] = base + (HOT[channel]! - base) * heat;
    }
    image.data[pixel * 4 + 3] = 255;
  });
  context.putImageData(image, 0, 0);
}

function paintFaculae({ context }: Canvas, seed: string, groups: number): void {
  const random = seededRandom(`${seed}:sun`);
  const spot = getFaculaSpotCanvas(FACULA_COLOR);
  context.globalCompositeOperation = 'lighter';
  context.globalAlpha = 0.5;
  for (let group = 0; group < groups; group++) {
    const centreX = random() * WIDTH;
    // Bright spots stay away from the poles, where they would be drawn out of shape.
    const centreY = HEIGHT * (0.2 + random() * 0.6);
    for (let index = 0; index < 6; index++) {
      const x = centreX + (random() - 0.5) * 30;
      const y = centreY + (random() - 0.5) * 20;
      const radius = 4 + random() * 8;
      for (const shift of [-WIDTH, 0, WIDTH]) {
        context.drawImage(spot, x + shift - radius, y - radius, 2 * radius, 2 * radius);
      }
    }
  }
}

/**
 * Lets bright places shine on what is around them, also beyond the edges of the picture: else its seam and the poles
 * would show on the sphere.
 */
function paintGlow({ context, element }: Canvas): void {
  const band = 48;
  const before = createCanvas(WIDTH, HEIGHT);
  before.context.drawImage(element, 0, 0);
  const snapshot = before.element;
  for (const { blur, alpha } of [
    { blur: 5, alpha: 0.85 },
    { blur: 16, alpha: 0.5 },
  ]) {
    context.filter = `blur(${blur}px)`;
    context.globalAlpha = alpha;
    for (const shift of [-WIDTH, 0, WIDTH]) {
      context.drawImage(snapshot, 0, 0, WIDTH, 1, shift, -band, WIDTH, band);
      context.drawImage(snapshot, 0, HEIGHT - 1, WIDTH, 1, shift, HEIGHT, WIDTH, band);
      context.drawImage(snapshot, shift, 0);
    }
  }
  context.filter = 'none';
  context.globalCompositeOperation = 'source-over';
  context.globalAlpha = 1;
}
