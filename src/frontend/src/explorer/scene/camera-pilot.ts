import { type PerspectiveCamera, Vector3 } from 'three';
import type { OrbitControls } from 'three/examples/jsm/controls/OrbitControls.js';
import { loadOrbitControls } from '#lib/scene/load-addons.js';
import { easeInOutQuad, type Tween, type Tweens } from './tweens.js';

const FLIGHT_MS = 900;
const HOME = new Vector3(0, 122, 38);
/** Where there is nothing beyond the planets. */
const NEARER_HOME = 0.72;
/** In a scene that is narrower for its height, the planets at the sides are not to be seen from there. */
const LEAST_ASPECT_AT_HOME = 0.9;
const NEAR = new Vector3(0, 42, 30);
const CLOSE = new Vector3(0, 16, 13);

/** Moves the camera: by the user's hand, or in flights to what was chosen. */
export function createCameraPilot(camera: PerspectiveCamera, surface: HTMLElement, tweens: Tweens) {
  const target = new Vector3();
  let controls: OrbitControls | null = null;
  let flight: Tween | null = null;
  let isClosed = false;
  let isAtHome = true;
  camera.position.copy(HOME);
  camera.lookAt(target);

  let isHomeNear = true;
  const findHome = () =>
    HOME.clone().multiplyScalar(
      Math.max(1, LEAST_ASPECT_AT_HOME / camera.aspect) * (isHomeNear ? NEARER_HOME : 1),
    );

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
      controls.addEventListener('start', () => {
        stop();
        isAtHome = false;
      });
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

  /** To be called when the scene has got another size. */
  function refit(): void {
    if (!isAtHome || flight) return;
    camera.position.copy(findHome());
    camera.lookAt(target);
    // Or it would take that for a movement, which has to be drawn.
    controls?.update();
  }

  function flyHome(): void {
    // Who has just opened the map is there already, and without a graphics card each picture of a flight holds up the list.
    const isThere = isAtHome && !flight;
    isAtHome = true;
    if (isThere) refit();
    else fly(findHome(), new Vector3());
  }

  return {
    /** Tells whether the user moves the camera. In a flight, the tween does. */
    update: (): boolean => !flight && Boolean(controls?.update()),
    refit,
    /** Whether all there is to see lies near the sun. */
    setIsHomeNear: (isNear: boolean) => {
      if (isNear === isHomeNear) return;
      isHomeNear = isNear;
      // It may be on its way to the other one.
      if (isAtHome) flyHome();
    },
    flyHome,
    flyTo: (place: Vector3, isClose = false) => {
      isAtHome = false;
      fly(place.clone().add(isClose ? CLOSE : NEAR), place);
    },
    close: () => {
      isClosed = true;
      controls?.dispose();
    },
  };
}
