import {
  type Camera,
  DoubleSide,
  Group,
  Mesh,
  MeshBasicMaterial,
  type Object3D,
  RingGeometry,
  SphereGeometry,
} from 'three';
import { disposeObject3D } from '#lib/scene/dispose-object.js';
import { ignorePointer } from '#lib/scene/solar/sun-parts.js';
import { fileMarkerPosition, MARKER_DISTANCE } from './file-markers.js';
import type { LabelLayer } from './label-layer.js';
import { easeOutQuad, type Tweens } from './tweens.js';

const RED = '#ef4444';
/** By then it has been noticed, and the light stays. */
const PULSES = 15;

type BeaconOptions = {
  ray: Object3D;
  rayId: string;
  fileIndex: number;
  markerCount: number;
  /** When the memory is from. */
  date?: string;
  camera: Camera;
  labels: LabelLayer;
  tweens: Tweens;
};

export type Beacon = { rayId: string; remove: () => void };

/** A pulsing light on the file that a memory comes from. */
export function createBeacon(options: BeaconOptions): Beacon {
  const { ray, rayId, fileIndex, markerCount, date, camera, labels, tweens } = options;
  const group = new Group();
  group.name = `beacon-${rayId}`;
  const count = Math.max(markerCount, 1);
  group.position.copy(fileMarkerPosition(fileIndex % count, count, MARKER_DISTANCE));
  ray.add(group);

  // It shines through the planet, should it lie on the far side.
  const look = { color: RED, transparent: true, depthTest: false };
  const light = new Mesh(new SphereGeometry(0.22, 12, 12), new MeshBasicMaterial(look));
  const material = new MeshBasicMaterial({ ...look, side: DoubleSide, opacity: 0.7 });
  const ring = new Mesh(new RingGeometry(0.3, 0.42, 24), material);
  light.renderOrder = 1;
  ring.renderOrder = 1;
  group.add(ignorePointer(light), ignorePointer(ring));

  const pulse = tweens.start({
    durationMs: 1200,
    ease: easeOutQuad,
    rounds: PULSES,
    onStep: (progress) => {
      // From the edge it could not be seen.
      ring.quaternion.copy(camera.quaternion);
      ring.scale.setScalar(1 + 0.8 * progress);
      material.opacity = 0.7 * (1 - progress);
    },
  });
  const day = describeDay(date);
  const label = day
    ? labels.add({
        text: day,
        color: '#fca5a5',
        parent: group,
        height: 0.5,
        className: 'context-beacon-label',
      })
    : null;
  label?.show(0.9);

  return {
    rayId,
    remove: () => {
      pulse.cancel();
      label?.remove();
      group.removeFromParent();
      disposeObject3D(group);
    },
  };
}

function describeDay(date: string | undefined): string {
  const time = new Date(date || Number.NaN);
  if (Number.isNaN(time.getTime())) return '';
  return time.toLocaleDateString('en-US', { month: 'short', day: 'numeric', year: 'numeric' });
}
