import { seededRandom } from './seeded-random.js';

/** Values that change smoothly from place to place, the same for the same text. */
export function createSeededNoise(seed: string) {
  const lattice = shuffledBytes(seed);

  /** The value at a place, from -1 to 1: coarse shapes with ever finer ones (`octaves`) upon them. */
  function fbm(x: number, y: number, z: number, octaves: number): number {
    let sum = 0;
    let norm = 0;
    let amplitude = 0.5;
    let frequency = 1;
    for (let octave = 0; octave < octaves; octave++) {
      sum += amplitude * noise(lattice, x * frequency, y * frequency, z * frequency);
      norm += amplitude;
      amplitude /= 2;
      // The next octave is not quite twice as fine, or the lattices of all octaves would meet in the same places.
      frequency *= 2.02;
    }
    return sum / norm;
  }

  return { fbm };
}

function shuffledBytes(seed: string): Uint8Array {
  const random = seededRandom(seed);
  const bytes = Uint8Array.from({ length: 256 }, (_, index) => index);
  for (let index = 255; index > 0; index--) {
    const other = Math.floor(random() * (index + 1));
    [bytes[index], bytes[other]] = [bytes[other]!, bytes[index]!];
  }
  return bytes;
}

function noise(lattice: Uint8Array, x: number, y: number, z: number): number {
  const left = Math.floor(x);
  const low = Math.floor(y);
  const near = Math.floor(z);
  const across = ease(x - left);
  const up = ease(y - low);
  const away = ease(z - near);

  const leftColumn = lattice[left & 255]!;
  const rightColumn = lattice[(left + 1) & 255]!;
  const leftLow = lattice[(leftColumn + low) & 255]!;
  const leftHigh = lattice[(leftColumn + low + 1) & 255]!;
  const rightLow = lattice[(rightColumn + low) & 255]!;
  const rightHigh = lattice[(rightColumn + low + 1) & 255]!;
  const plane = (depth: number) =>
    mix(
      mix(lattice[(leftLow + depth) & 255]!, lattice[(rightLow + depth) & 255]!, across),
      mix(lattice[(leftHigh + depth) & 255]!, lattice[(rightHigh + depth) & 255]!, across),
      up,
    );
  return (mix(plane(near), plane(near + 1), away) / 255) * 2 - 1;
}

function ease(fraction: number): number {
  return fraction * fraction * (3 - 2 * fraction);
}

function mix(from: number, to: number, share: number): number {
  return from + (to - from) * share;
}
