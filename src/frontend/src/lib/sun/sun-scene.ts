import {
  AmbientLight,
  AnimationMixer,
  type Object3D,
  PerspectiveCamera,
  PointLight,
  Scene,
  WebGLRenderer,
} from 'three';
import { GLTFLoader } from 'three/examples/jsm/loaders/GLTFLoader.js';
import { FIELD_OF_VIEW_DEGREES, type SunView } from './sun-views.js';

const MODEL_ADDRESS = '/Lumora-Sun-Base-Animated.glb';

/** Draws the moving sun into `host` until the returned function is called. Rejects where 3-D is not to be had. */
export async function drawSun(host: HTMLElement, view: SunView): Promise<() => void> {
  const { scene: sun, animations } = await new GLTFLoader().loadAsync(MODEL_ADDRESS);
  sun.scale.setScalar(view.modelScale);
  const scene = lightUp(sun, view);
  const camera = new PerspectiveCamera(FIELD_OF_VIEW_DEGREES);
  camera.position.z = view.cameraDistance;

  const renderer = new WebGLRenderer({ alpha: true, antialias: true });
  renderer.setPixelRatio(Math.min(devicePixelRatio, 2));
  const sizes = new ResizeObserver(() => {
    const { clientWidth, clientHeight } = host;
    if (clientWidth === 0 || clientHeight === 0) return;
    camera.aspect = clientWidth / clientHeight;
    camera.updateProjectionMatrix();
    renderer.setSize(clientWidth, clientHeight);
    // A new size empties the surface, which would flicker until the next frame.
    renderer.render(scene, camera);
  });
  sizes.observe(host);

  const mixer = animations.length > 0 ? new AnimationMixer(sun) : null;
  for (const clip of animations) mixer?.clipAction(clip).play();
  let lastMs = performance.now();
  renderer.setAnimationLoop((nowMs) => {
    mixer?.update((nowMs - lastMs) / 1000);
    lastMs = nowMs;
    renderer.render(scene, camera);
  });
  host.append(renderer.domElement);

  return () => {
    sizes.disconnect();
    renderer.setAnimationLoop(null);
    mixer?.stopAllAction();
    renderer.domElement.remove();
    renderer.dispose();
    // Browsers keep only a few 3-D surfaces alive and would end other ones before they notice that this is gone.
    renderer.forceContextLoss();
  };
}

function lightUp(sun: Object3D, { ambientLight, pointLight }: SunView): Scene {
  const { distance, intensity } = pointLight;
  // Without decay, because the model's measures are no metres.
  const lamp = new PointLight('white', intensity, 0, 0);
  lamp.position.set(distance, distance, distance);
  return new Scene().add(sun, new AmbientLight('white', ambientLight), lamp);
}
