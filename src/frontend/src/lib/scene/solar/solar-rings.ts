/*
 * Turns a layout into meshes, with one merged geometry for each kind of thing, so that thousands
 * of points need few draw calls. `buildExplorerRings` goes the whole way from sphere data to a
 * group scaled to its sun; `buildSolarRings` keeps the layout's own units.
 */
import { Group, Mesh, MeshBasicMaterial, type MeshBasicMaterialParameters } from 'three';
import { createDustSolid, createMarkerSolid, mergePointGeometries } from './marker-geometry.js';
import { buildSolarLayout, type SolarLayout } from './solar-layout.js';
import type { SphereData } from './sphere-data.js';
import { ignorePointer } from './sun-parts.js';

/** All that circles the sun, in four meshes at most. */
export function buildSolarRings({ notes, timeline, moons, dust }: SolarLayout): Group {
  const rings = new Group();
  rings.name = 'rings';
  const marker = createMarkerSolid();
  const grain = createDustSolid();

  for (const { name, points, solid, look } of [
    { name: 'notes', points: notes, solid: marker },
    { name: 'timeline', points: timeline, solid: marker },
    { name: 'moons', points: moons, solid: marker },
    {
      name: 'ring-dust',
      points: dust,
      solid: grain,
      look: { transparent: true, opacity: 0.55, depthWrite: false } satisfies MeshBasicMaterialParameters,
    },
  ]) {
    const geometry = mergePointGeometries(points, solid);
    // A kind without points gets no mesh, so a lookup by name can find nothing.
    if (!geometry) continue;
    const mesh = new Mesh(geometry, new MeshBasicMaterial({ vertexColors: true, ...look }));
    mesh.name = name;
    rings.add(ignorePointer(mesh));
  }

  // The merged geometries hold copies of the corners, so the two patterns can go.
  marker.dispose();
  grain.dispose();
  return rings;
}

export const EXPLORER_SUN_SIZE = 6;

/** The rings around a sun of `EXPLORER_SUN_SIZE`. */
export function buildExplorerRings(data: SphereData): Group {
  const layout = buildSolarLayout(data);
  const rings = buildSolarRings(layout);
  // Without tokens the sun's radius is about 0.677, which gives a scale of about 8.87.
  rings.scale.setScalar(EXPLORER_SUN_SIZE / layout.sun.radius);
  return rings;
}
