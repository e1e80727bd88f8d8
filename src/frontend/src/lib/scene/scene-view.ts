import { type PerspectiveCamera, type Scene, WebGLRenderer, type WebGLRendererParameters } from 'three';

export type SceneView = { renderer: WebGLRenderer; close: () => void };

type SceneViewOptions = {
  scene: Scene;
  camera: PerspectiveCamera;
  renderer?: WebGLRendererParameters;
  /** Called before each picture, with the seconds since the last one. Where it returns false, the last picture stays. */
  onFrame?: (seconds: number) => unknown;
  /** For what lies over the picture, such as labels. Where it returns false, there is nothing to draw yet. */
  onResize?: (width: number, height: number) => unknown;
};

/**
 * The most seconds that `onFrame` is told of. After a pause, such as that of a hidden window, things go on from where
 * they stood.
 */
const LONGEST_STEP_S = 0.1;

/** Shows a scene in `host`, as large as that is, until it is closed. Throws where 3-D is not to be had. */
export function openSceneView(
  host: HTMLElement,
  { scene, camera, renderer: parameters, onFrame, onResize }: SceneViewOptions,
): SceneView {
  const renderer = new WebGLRenderer({ alpha: true, antialias: true, ...parameters });
  renderer.setPixelRatio(Math.min(devicePixelRatio, 2));
  const sizes = new ResizeObserver(() => {
    const { clientWidth, clientHeight } = host;
    if (clientWidth === 0 || clientHeight === 0) return;
    camera.aspect = clientWidth / clientHeight;
    camera.updateProjectionMatrix();
    renderer.setSize(clientWidth, clientHeight);
    if (onResize?.(clientWidth, clientHeight) === false) return;
    // A new size empties the surface, which would flicker until the next frame.
    renderer.render(scene, camera);
  });
  sizes.observe(host);

  let lastMs = performance.now();
  renderer.setAnimationLoop((nowMs) => {
    if (onFrame?.(Math.min(Math.max(nowMs - lastMs, 0) / 1000, LONGEST_STEP_S)) === false) return;
    lastMs = nowMs;
    // Without a graphics card, pictures that nobody sees would hold up what covers them.
    if (host.checkVisibility({ visibilityProperty: true })) renderer.render(scene, camera);
  });
  host.append(renderer.domElement);

  return {
    renderer,
    close: () => {
      sizes.disconnect();
      renderer.setAnimationLoop(null);
      renderer.domElement.remove();
      renderer.dispose();
      // Browsers keep only a few 3-D surfaces alive and would end other ones before they notice that this is gone.
      renderer.forceContextLoss();
    },
  };
}
