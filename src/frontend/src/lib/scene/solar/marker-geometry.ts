import { BufferAttribute, BufferGeometry, IcosahedronGeometry, OctahedronGeometry } from 'three';
import { mergeVertices } from 'three/examples/jsm/utils/BufferGeometryUtils.js';
import type { SolarPoint } from './solar-layout.js';

/** One shape at many places, in sizes and colours of their own, as a single geometry; null without a place. */
export function mergePointGeometries(points: SolarPoint[], base: BufferGeometry): BufferGeometry | null {
  if (points.length === 0) return null;
  const shape = base.getAttribute('position');
  const faces = base.getIndex()?.array ?? Array.from({ length: shape.count }, (_, index) => index);
  const positions = new Float32Array(points.length * shape.count * 3);
  const colors = new Float32Array(positions.length);
  const index = new Uint32Array(points.length * faces.length);

  points.forEach(({ pos, color, size }, number) => {
    const first = number * shape.count;
    for (let corner = 0; corner < shape.count; corner++) {
      const at = (first + corner) * 3;
      positions[at] = shape.getX(corner) * size + pos.x;
      positions[at + 1] = shape.getY(corner) * size + pos.y;
      positions[at + 2] = shape.getZ(corner) * size + pos.z;
      color.toArray(colors, at);
    }
    for (let face = 0; face < faces.length; face++) {
      index[number * faces.length + face] = first + faces[face]!;
    }
  });

  return new BufferGeometry()
    .setAttribute('position', new BufferAttribute(positions, 3))
    .setAttribute('color', new BufferAttribute(colors, 3))
    .setIndex(new BufferAttribute(index, 1));
}

export const createMarkerSolid = () => joinCorners(new IcosahedronGeometry(1));

/** A grain of dust. It is coarser than a marker, since there are thousands of them. */
export const createDustSolid = () => joinCorners(new OctahedronGeometry(1));

/** Faces that share their corners take a fifth of the room in an exported file. */
function joinCorners(solid: BufferGeometry): BufferGeometry {
  solid.deleteAttribute('normal');
  solid.deleteAttribute('uv');
  const joined = mergeVertices(solid);
  solid.dispose();
  return joined;
}
