import { type PerspectiveCamera, Vector3 } from 'three';
import type { OrbitControls } from 'three/examples/jsm/controls/OrbitControls.js';
import { loadOrbitControls } from '../../lib/scene/load-addons.js';
import { easeInOutQuad, type Tween, type Tweens } from './tweens.js';

const FLIGHT_MS = 900;
const HOME = new Vector3(0, 80, 40);
const NEAR = new Vector3(0, 42, 30);
const CLOSE = new Vector3(0, 16, 13);

/** Moves the camera: by the user's hand, or in flights to what was chosen. */
export function createCameraPilot(camera: PerspectiveCamera, surface: HTMLElement, tweens: Tweens) {
  const target = new Vector3();
  let controls: OrbitControls | null = null;
  let flight: Tween | null = null;
  let isClosed = false;
  camera.position.copy(HOME);
  camera.lookAt(target);

  // Without them the scene can still be seen and clicked.
  loadOrbitControls().then(
    (Controls) => {
      if (isClosed) return;
      controls = new Controls(camera, surface);
      controls.target = target;
      controls.enableDamping = true;
      controls.dampingFactor = 0.05;
      controls.minDistance = 5;
      controls.maxDistance = 200;
      controls.minPolarAngle = 0.1;
      controls.maxPolarAngle = Math.PI - 0.1;
      // The user's hand takes over from a flight.
      controls.addEventListener('start', stop);
    },
    () => {},
  );

  function stop(): void {
    flight?.cancel();
    flight = null;
  }

  function fly(position: Vector3, towards: Vector3): void {
    stop();
    const [startPosition, startTarget] = [camera.position.clone(), target.clone()];
    flight = tweens.start({
      durationMs: FLIGHT_MS,
      ease: easeInOutQuad,
      onStep: (progress) => {
        camera.position.lerpVectors(startPosition, position, progress);
        target.lerpVectors(startTarget, towards, progress);
        camera.lookAt(target);
      },
      onEnd: () => {
        flight = null;
      },
    });
  }

  return {
    /** Tells whether the user moves the camera. In a flight, the tween does. */
    update: (): boolean => !flight && Boolean(controls?.update()),
    flyHome: () => fly(HOME, new Vector3()),
    flyTo: (place: Vector3, isClose = false) => fly(place.clone().add(isClose ? CLOSE : NEAR), place),
    close: () => {
      isClosed = true;
      controls?.dispose();
    },
  };
}
