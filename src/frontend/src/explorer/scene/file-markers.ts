import { Color, IcosahedronGeometry, InstancedMesh, Matrix4, MeshBasicMaterial, Vector3 } from 'three';
import { easeOutQuad, type Tweens } from './tweens.js';

/** Just above the surface of a ray's planet. */
export const MARKER_DISTANCE = 1.55;
/** More would cover the planet without telling anything apart. */
const MAX_MARKERS = 1500;
const GOLDEN_ANGLE = Math.PI * (3 - Math.sqrt(5));

export type FileMarkers = {
  mesh: InstancedMesh;
  /** Shows for a moment which one the pointer is on. */
  flash: (index: number) => void;
};

/** Spreads any number of places evenly over a sphere. */
export function fileMarkerPosition(index: number, count: number, distance: number): Vector3 {
  const y = 1 - (2 * index + 1) / count;
  const radius = Math.sqrt(1 - y * y);
  const angle = index * GOLDEN_ANGLE;
  return new Vector3(radius * Math.cos(angle), y, radius * Math.sin(angle)).multiplyScalar(distance);
}

/** One mark for each file. They are drawn as one object: thousands of them would bring the scene to a halt. */
export function createFileMarkers(fileCount: number, color: Color, tweens: Tweens): FileMarkers {
  const count = Math.min(fileCount, MAX_MARKERS);
  const size = count > 200 ? 0.06 : 0.14;
  const originalColor = color.clone().lerp(new Color('white'), 0.35);
  const mesh = new InstancedMesh(
    new IcosahedronGeometry(size, 0),
    new MeshBasicMaterial({ transparent: true, opacity: 0.85 }),
    count,
  );
  mesh.userData = { isMemoryMarker: true, originalColor };
  const draw = (index: number, scale: number, marked: Color) => {
    const { x, y, z } = fileMarkerPosition(index, count, MARKER_DISTANCE);
    mesh.setMatrixAt(index, new Matrix4().makeScale(scale, scale, scale).setPosition(x, y, z));
    mesh.setColorAt(index, marked);
    mesh.instanceMatrix.needsUpdate = true;
    mesh.instanceColor!.needsUpdate = true;
  };
  for (let index = 0; index < count; index++) draw(index, 1, originalColor);

  const flashing = new Set<number>();
  const white = new Color('white');
  return {
    mesh,
    flash: (index) => {
      if (flashing.has(index)) return;
      flashing.add(index);
      tweens.start({
        durationMs: 1200,
        ease: easeOutQuad,
        onStep: (progress) => draw(index, 1.5 - 0.5 * progress, white.clone().lerp(originalColor, progress)),
        onEnd: () => flashing.delete(index),
      });
    },
  };
}
