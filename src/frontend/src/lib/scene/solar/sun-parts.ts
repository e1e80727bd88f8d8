/*
 * Builds the sun as a textured ball, two see-through shells and three sprites that add their light
 * to what is behind them. A single `glow` value drives the opacity of shells and sprites alike,
 * while the radius sets all sizes. The textures come from caches, so disposing of one can affect
 * other suns that use it.
 */
import {
  AdditiveBlending,
  Mesh,
  MeshBasicMaterial,
  type Object3D,
  SphereGeometry,
  Sprite,
  SpriteMaterial,
} from 'three';
import type { SunParams } from './sphere-data.js';
import { getGlowSpriteTexture } from './spots.js';
import { buildSunTexture } from './sun-texture.js';

export type SunMesh = Mesh<SphereGeometry, MeshBasicMaterial>;

/**
 * `factor` is the full width in sun radii: 2.1 reaches just 1.05 radii from the middle.
 */
const HALOS = [
  { factor: 2.1, color: '#ffd27a', opacity: 0.55 },
  { factor: 3.4, color: '#ff8c1a', opacity: 0.34 },
  { factor: 5.6, color: '#ff5400', opacity: 0.15 },
];

export function buildSun(radius: number, seed: string, params: SunParams): SunMesh {
  const material = new MeshBasicMaterial({ map: buildSunTexture(seed, params) });
  const sun = new Mesh(new SphereGeometry(radius, 64, 64), material);
  sun.name = 'sun';
  return sun;
}

/** Two thin shells of light around the sun. */
export function buildCoronas(radius: number, glow: number): { coronaInner: SunMesh; coronaOuter: SunMesh } {
  return {
    coronaInner: buildShell(1.045 * radius, '#ffd76a', glow),
    coronaOuter: buildShell(1.22 * radius, '#ffe9ae', glow * 0.5),
  };
}

/**
 * A shell writes no depth, or it could hide things drawn after it that lie behind it.
 */
function buildShell(radius: number, color: string, opacity: number): SunMesh {
  const material = new MeshBasicMaterial({ color, opacity, transparent: true, depthWrite: false });
  return new Mesh(new SphereGeometry(radius, 48, 48), material);
}

/** The light far around the sun, which always faces who looks at it. */
export function buildCoronaSprites(radius: number, glow: number): Sprite[] {
  const opacities = haloOpacities(glow);
  return HALOS.map(({ factor, color }, index) => {
    const material = new SpriteMaterial({
      map: getGlowSpriteTexture(),
      color,
      transparent: true,
      opacity: opacities[index],
      blending: AdditiveBlending,
      depthWrite: false,
    });
    const halo = ignorePointer(new Sprite(material));
    halo.scale.set(radius * factor, radius * factor, 1);
    return halo;
  });
}

/**
 * Gives one opacity for each halo, in the order of `HALOS`. A glow of 0.2 leaves the listed values
 * as they are; 0.26 raises 0.55 to about 0.62.
 */
export function haloOpacities(glow: number): number[] {
  return HALOS.map(({ opacity }) => opacity * (0.6 + 2 * glow));
}

/** Decoration must neither catch clicks nor hide what lies behind it from them. */
export function ignorePointer<Drawn extends Object3D>(object: Drawn): Drawn {
  // This covers the object alone; its children still answer to the pointer.
  object.raycast = () => {};
  return object;
}
