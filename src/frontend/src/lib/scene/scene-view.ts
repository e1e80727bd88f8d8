import { type PerspectiveCamera, type Scene, WebGLRenderer, type WebGLRendererParameters } from 'three';

export type SceneView = {
  renderer: WebGLRenderer;
  /** To be called for each change but those that the pointer makes: a scene at rest draws nothing. */
  wake: () => void;
  close: () => void;
};

type SceneViewOptions = {
  scene: Scene;
  camera: PerspectiveCamera;
  renderer?: WebGLRendererParameters;
  /** Called before each picture, with the seconds since the last one. Where it returns false, the last picture stays. */
  onFrame?: (seconds: number) => unknown;
  /** For what lies over the picture, such as labels. Where it returns false, there is nothing to draw yet. */
  onResize?: (width: number, height: number) => unknown;
  /** How long it moves by itself after the last touch or change. */
  livelyMs?: number;
};

/** Without a graphics card each picture is a lot of work, which nobody looks at for long. */
const LIVELY_MS = 20_000;
/** At the end of that it slows down, as if it had come to rest by itself. */
const SLOWING_MS = 3000;

/**
 * The most seconds that `onFrame` is told of. After a pause, such as that of a hidden window, things go on from where
 * they stood.
 */
const LONGEST_STEP_S = 0.1;

/** Shows a scene in `host`, as large as that is, until it is closed. Throws where 3-D is not to be had. */
export function openSceneView(
  host: HTMLElement,
  { scene, camera, renderer: parameters, onFrame, onResize, livelyMs = LIVELY_MS }: SceneViewOptions,
): SceneView {
  const renderer = new WebGLRenderer({ alpha: true, antialias: true, ...parameters });
  renderer.setPixelRatio(Math.min(devicePixelRatio, 2));
  const sizes = new ResizeObserver(() => {
    const { clientWidth, clientHeight } = host;
    if (clientWidth === 0 || clientHeight === 0) return;
    wake();
    camera.aspect = clientWidth / clientHeight;
    camera.updateProjectionMatrix();
    renderer.setSize(clientWidth, clientHeight);
    if (onResize?.(clientWidth, clientHeight) === false) return;
    // A new size empties the surface, which would flicker until the next frame.
    renderer.render(scene, camera);
  });
  sizes.observe(host);

  let lastMs = performance.now();
  let restsAtMs = 0;
  const closed = new AbortController();
  function wake(): void {
    if (closed.signal.aborted) return;
    restsAtMs = performance.now() + livelyMs;
    renderer.setAnimationLoop(draw);
  }
  function draw(nowMs: number): void {
    const pace = Math.min((restsAtMs - nowMs) / SLOWING_MS, 1);
    if (pace <= 0) {
      renderer.setAnimationLoop(null);
      return;
    }
    const seconds = Math.min(Math.max(nowMs - lastMs, 0) / 1000, LONGEST_STEP_S);
    if (onFrame?.(pace * seconds) === false) return;
    lastMs = nowMs;
    // Without a graphics card, pictures that nobody sees would hold up what covers them.
    if (host.checkVisibility({ visibilityProperty: true })) renderer.render(scene, camera);
  }
  for (const touch of ['pointermove', 'pointerdown', 'wheel']) {
    host.addEventListener(touch, wake, { passive: true, signal: closed.signal });
  }
  // A computer that has slept may have lost the picture.
  renderer.domElement.addEventListener('webglcontextrestored', wake);
  wake();
  host.append(renderer.domElement);

  return {
    renderer,
    wake,
    close: () => {
      closed.abort();
      sizes.disconnect();
      renderer.setAnimationLoop(null);
      renderer.domElement.remove();
      renderer.dispose();
      // Browsers keep only a few 3-D surfaces alive and would end other ones before they notice that this is gone.
      renderer.forceContextLoss();
    },
  };
}
