import { AmbientLight, AnimationMixer, type Object3D, PerspectiveCamera, PointLight, Scene } from 'three';
import { GLTFLoader } from 'three/examples/jsm/loaders/GLTFLoader.js';
import { createCalmPace } from '../scene/calm-pace.js';
import { openSceneView } from '../scene/scene-view.js';
import { FIELD_OF_VIEW_DEGREES, type SunView } from './sun-views.js';

const MODEL_ADDRESS = '/Lumora-Sun-Base-Animated.glb';
/** So small a sun needs no more pictures than a film. */
const PICTURE_INTERVAL_MS = 30;

/**
 * Draws the moving sun into `host` until the returned function is called: all the while where somebody waits at it, else it
 * comes to rest. Rejects where 3-D is not to be had.
 */
export async function drawSun(host: HTMLElement, view: SunView, isWaitingSign: boolean): Promise<() => void> {
  const { scene: sun, animations } = await new GLTFLoader().loadAsync(MODEL_ADDRESS);
  sun.scale.setScalar(view.modelScale);
  const scene = lightUp(sun, view);
  const camera = new PerspectiveCamera(FIELD_OF_VIEW_DEGREES);
  camera.position.z = view.cameraDistance;

  const mixer = animations.length > 0 ? new AnimationMixer(sun) : null;
  for (const clip of animations) mixer?.clipAction(clip).play();
  const pace = createCalmPace(PICTURE_INTERVAL_MS);
  const { close } = openSceneView(host, {
    scene,
    camera,
    livelyMs: isWaitingSign ? Number.POSITIVE_INFINITY : undefined,
    onFrame(seconds) {
      if (!pace.isDue()) return false;
      pace.noteDrawing();
      mixer?.update(seconds);
    },
  });
  return () => {
    mixer?.stopAllAction();
    close();
  };
}

function lightUp(sun: Object3D, { ambientLight, pointLight }: SunView): Scene {
  const { distance, intensity } = pointLight;
  // Without decay, because the model's measures are no metres.
  const lamp = new PointLight('white', intensity, 0, 0);
  lamp.position.set(distance, distance, distance);
  return new Scene().add(sun, new AmbientLight('white', ambientLight), lamp);
}
