/*
 * Checks the layout of the rings by its numbers alone, without drawing anything. Sphere data go
 * through `buildSolarLayout`, and positions are compared by distance, angle and length. The limits
 * in the assertions follow from the bands and counts in the layout code, so a change there can
 * need new limits here.
 */
import { expect, test } from 'vitest';
import { createMarkerSolid, mergePointGeometries } from './marker-geometry.js';
import { buildSolarLayout, type SolarPoint } from './solar-layout.js';
import type { SphereData } from './sphere-data.js';

const NOTE = { genus: 'anthropic', type: 'self-note' as const, timestamp: '2026-03-01T10:00:00Z' };
const EMPTY: SphereData = {
  seed: 'a1b2c3',
  particles: [],
  keystones: 0,
  tokens: 0,
  timeline: [],
  chats: [],
  revisions: 0,
};
const layoutOf = (data: Partial<SphereData>) => buildSolarLayout({ ...EMPTY, ...data });
/**
 * The tilt only turns points about the origin, so this length still is the distance in the ring's
 * plane, apart from a tiny height.
 */
const radiusOf = ({ pos }: SolarPoint) => pos.length();

test('the same identity always gives the same picture, another profile another one', () => {
  const data = { particles: [NOTE], timeline: ['2026-03-01'], chats: [null], revisions: 3 };
  expect(layoutOf(data)).toEqual(layoutOf(data));
  expect(layoutOf({ ...data, seed: 'other' }).notes).not.toEqual(layoutOf(data).notes);
});

test('things that are alike stand in places of their own', () => {
  const day = '2026-03-01';
  const { notes, timeline, moons } = layoutOf({
    particles: [NOTE, NOTE],
    timeline: [day, day],
    chats: [null, null],
  });
  // Equal notes and equal days share a key, and its running count seeds each differently; chats
  // without a date are told apart by their index.
  for (const [one, other] of [notes, timeline, moons]) {
    expect(one!.pos.distanceTo(other!.pos)).toBeGreaterThan(0.001);
  }
});

test('each genus keeps to its ring, margin notes to the outermost, and joint thoughts light up the sun', () => {
  const of = (genus: string) => Array.from({ length: 50 }, () => ({ ...NOTE, genus }));
  const genera = ['anthropic', 'xai', 'aside'];
  const { notes, sun } = layoutOf({ particles: [...genera, 'lumora'].flatMap(of) });
  expect(notes).toHaveLength(150);
  expect(sun.faculae).toBe(50);
  // The slices rely on the notes keeping the order of the particles.
  const rings = genera.map((_, index) => {
    const radii = notes.slice(index * 50, index * 50 + 50).map(radiusOf);
    return { from: Math.min(...radii), to: Math.max(...radii) };
  });
  const [inner, middle, outer] = rings.toSorted((a, b) => a.from - b.from);
  // The largest corona shell ends at 1.22 radii. Here that is about 0.83, while the notes start
  // beyond 1.06.
  expect(inner!.from).toBeGreaterThan(sun.radius * 1.22);
  expect(inner!.to).toBeLessThan(middle!.from);
  expect(middle!.to).toBeLessThan(outer!.from);
  expect(outer).toBe(rings[2]);
});

test('time runs once around its ring, and what is no time is left out', () => {
  const { timeline } = layoutOf({ timeline: ['2026-01-01', 'soon', '', '2026-07-01', '2026-12-30'] });
  const [first, half, last] = timeline.map(({ pos }) => pos);
  expect(timeline).toHaveLength(3);
  // The last date lands at a full turn, so back beside the first. 1 July is 181 of 363 days on,
  // about 3.13 radians.
  expect(first!.angleTo(last!)).toBeLessThan(0.1);
  expect(first!.angleTo(half!)).toBeGreaterThan(3);
});

test('dust gathers with each revision, up to what an exported file can hold', () => {
  expect(layoutOf({}).dust).toHaveLength(900);
  expect(layoutOf({ revisions: 10 }).dust).toHaveLength(930);
  const { dust } = layoutOf({ revisions: 1e6 });
  expect(dust).toHaveLength(6000);
  const solid = createMarkerSolid();
  const merged = mergePointGeometries(dust, solid)!;
  // An icosahedron has 12 corners once its faces share them.
  expect(merged.getAttribute('position').count).toBe(6000 * 12);
  merged.computeBoundingSphere();
  expect(merged.boundingSphere!.radius).toBeCloseTo(Math.max(...dust.map(radiusOf)), 1);
  expect(mergePointGeometries([], solid)).toBeNull();
});
