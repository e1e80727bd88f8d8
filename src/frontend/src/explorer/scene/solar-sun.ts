/*
 * Builds a sun out of a textured sphere, two coronas and halo sprites, and restyles the same
 * objects later when newer data comes in. Building and updating both draw their seed and look from
 * sunParamsFromData, so they follow the same numbers. The returned parts are what an update writes
 * to, so the caller has to keep them with the group.
 */
import { Group, type Sprite } from 'three';
import { type SphereData, sunParamsFromData } from '#lib/scene/solar/sphere-data.js';
import {
  buildCoronaSprites,
  buildCoronas,
  buildSun,
  haloOpacities,
  ignorePointer,
  type SunMesh,
} from '#lib/scene/solar/sun-parts.js';
import { buildSunTexture } from '#lib/scene/solar/sun-texture.js';

type SolarSun = {
  group: Group;
  sun: SunMesh;
  coronaInner: SunMesh;
  coronaOuter: SunMesh;
  halos: Sprite[];
};

/** The sun alone, for scenes with other things around it. */
export function buildSolarSun(data?: SphereData, size = 6): SolarSun {
  const { seed, ...params } = sunParamsFromData(data);
  const sun = buildSun(size, seed, params);
  const { coronaInner, coronaOuter } = buildCoronas(size, params.glow);
  const halos = buildCoronaSprites(size, params.glow);
  const group = new Group();
  group.name = 'lumora-solar-sun';
  group.add(sun, ignorePointer(coronaInner), ignorePointer(coronaOuter), ...halos);
  return { group, sun, coronaInner, coronaOuter, halos };
}

/** Changes the look of a sun that is already shown to fit newer data. */
export function updateSolarSun({ sun, coronaInner, coronaOuter, halos }: SolarSun, data: SphereData): void {
  const { seed, ...params } = sunParamsFromData(data);
  sun.material.map = buildSunTexture(seed, params);
  sun.material.map.needsUpdate = true;
  // The outer corona gets half the glow: 0.6 gives opacities of 0.6 and 0.3.
  coronaInner.material.opacity = params.glow;
  coronaOuter.material.opacity = params.glow * 0.5;
  // Opacities and sprites are paired by index, so there must be at least as many halos as
  // opacities.
  haloOpacities(params.glow).forEach((opacity, index) => {
    halos[index]!.material.opacity = opacity;
  });
}
