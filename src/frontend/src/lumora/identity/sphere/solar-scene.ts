/*
 * Turns a layout into three.js groups. One group holds the sun, its coronas and the rings, and is
 * used both on the screen and for export. The other holds the light laid over them, which only the
 * screen adds. Both read the same layout, so the glow falls on the points that it belongs to.
 */
import { AdditiveBlending, BufferAttribute, BufferGeometry, Group, Points, PointsMaterial } from 'three';
import type { SolarLayout } from '#lib/scene/solar/solar-layout.js';
import { buildSolarRings } from '#lib/scene/solar/solar-rings.js';
import { getGlowSpriteTexture } from '#lib/scene/solar/spots.js';
import { buildCoronaSprites, buildCoronas, buildSun, ignorePointer } from '#lib/scene/solar/sun-parts.js';

/**
 * In units of the scene, not pixels: with `sizeAttenuation` the spots shrink with distance.
 */
const GLOW_POINT_SIZE = 0.1;

/** The whole system, as it is shown and exported. The names stay in exported files. */
export function buildSolarScene(layout: SolarLayout, seed: string): Group {
  const { radius, ...params } = layout.sun;
  const { coronaInner, coronaOuter } = buildCoronas(radius, params.glow);
  coronaInner.name = 'corona-inner';
  coronaOuter.name = 'corona-outer';
  const system = new Group();
  system.name = 'lumora-identity-solar';
  return system.add(buildSun(radius, seed, params), coronaInner, coronaOuter, buildSolarRings(layout));
}

/** Light over all of it, for the screen only: other programs would draw it as flat squares. */
export function buildGlowOverlay({ sun, notes, timeline, moons }: SolarLayout): Group {
  const overlay = new Group();
  overlay.name = 'glow-overlay-view-only';
  // Positions and colors are both flattened from this one list, three numbers a point, so the same
  // index means the same point in both. Two points give six numbers each. Dust is left out and
  // gets no glow.
  const points = [...notes, ...timeline, ...moons];
  const geometry = new BufferGeometry()
    .setAttribute(
      'position',
      new BufferAttribute(new Float32Array(points.flatMap(({ pos }) => pos.toArray())), 3),
    )
    .setAttribute(
      'color',
      new BufferAttribute(new Float32Array(points.flatMap(({ color }) => color.toArray())), 3),
    );
  // Additive light brightens what lies beneath it. Without `depthWrite: false` the clear corners
  // of one spot could hide the spots behind it.
  const material = new PointsMaterial({
    size: GLOW_POINT_SIZE,
    sizeAttenuation: true,
    vertexColors: true,
    transparent: true,
    opacity: 0.5,
    blending: AdditiveBlending,
    depthWrite: false,
    map: getGlowSpriteTexture(),
    alphaTest: 0.01,
  });
  return overlay.add(
    ...buildCoronaSprites(sun.radius, sun.glow),
    ignorePointer(new Points(geometry, material)),
  );
}
