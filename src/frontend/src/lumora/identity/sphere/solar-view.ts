/*
 * Opens a view on a host element and hands back `show` and `close`. One tilted group stays for the
 * life of the view, and each `show` replaces what is in it, so new data does not set the turn back
 * to its start. Frames are drawn at a calm pace, except after new data or a move of the camera,
 * which set a shared flag. If the 3-D view cannot be opened, the same camera and group serve a
 * flat picture.
 */
import { AmbientLight, Group, type Object3D, PerspectiveCamera, Scene } from 'three';
import { createCalmPace } from '#lib/scene/calm-pace.js';
import { disposeObject3D } from '#lib/scene/dispose-object.js';
import { loadOrbitControls } from '#lib/scene/load-addons.js';
import { openSceneView, type SceneView } from '#lib/scene/scene-view.js';
import { buildSolarLayout, type SolarLayout } from '#lib/scene/solar/solar-layout.js';
import type { SphereData } from '#lib/scene/solar/sphere-data.js';
import { openFlatView } from './flat-view.js';
import { buildGlowOverlay, buildSolarScene } from './solar-scene.js';

export type SolarView = { show: (data: SphereData) => void; close: () => void };

/**
 * About 18 degrees. Three applies the turn about y before this tilt, so the system spins about a
 * leaning axis.
 */
const TILT_RAD = 0.32;
/**
 * One full turn takes about 52 seconds (6.283 / 0.12).
 */
const TURN_RAD_PER_S = 0.12;
/**
 * Added to the turn of the system, as the sun is inside it.
 */
const SUN_TURN_RAD_PER_S = 0.04;

/** Shows the solar system in `host`: turning in 3-D, or as a still picture where that is not to be had. */
export function openSolarView(host: HTMLElement): SolarView {
  const camera = new PerspectiveCamera(45);
  camera.position.set(0, 0.5, 5.4);
  camera.lookAt(0, 0, 0);
  const system = new Group();
  system.rotation.x = TILT_RAD;
  let sun: Object3D | undefined;
  const isStill = matchMedia('(prefers-reduced-motion: reduce)').matches;
  const pace = createCalmPace();
  /** Shown at once, whatever else has to wait for the picture. */
  let isChanged = false;

  let view: SceneView;
  try {
    view = openSceneView(host, {
      scene: new Scene().add(system, new AmbientLight('white', 0.5)),
      camera,
      // Pictures of the window would show an empty place without.
      renderer: { preserveDrawingBuffer: true },
      onFrame: (seconds) => {
        // Neither a change nor the pace asks for a picture, so this ends before anything is
        // turned.
        if (!isChanged && !pace.isDue()) return false;
        isChanged = false;
        pace.noteDrawing();
        // With reduced motion, pictures are still drawn, and the user can still turn the camera,
        // but nothing turns by itself.
        if (isStill) return;
        system.rotation.y += TURN_RAD_PER_S * seconds;
        if (sun) sun.rotation.y += SUN_TURN_RAD_PER_S * seconds;
      },
    });
  } catch {
    const flat = openFlatView(host, camera, system);
    return { show: (data) => flat.show(buildSolarLayout(data)), close: flat.close };
  }

  let isClosed = false;
  let freeControls = () => {};
  // Without them the system turns all the same.
  loadOrbitControls().then(
    (OrbitControls) => {
      // The controls may arrive after `close`. Made then, they would listen on a canvas that is
      // done with, and nobody would free them.
      if (isClosed) return;
      const controls = new OrbitControls(camera, view.renderer.domElement);
      Object.assign(controls, { enableZoom: false, enablePan: false, rotateSpeed: 0.5 });
      controls.addEventListener('change', () => {
        isChanged = true;
      });
      freeControls = () => controls.dispose();
    },
    () => {},
  );

  function clear() {
    // Disposed before `clear`, which empties the group: afterwards the old parts could not be
    // reached through it.
    disposeObject3D(system);
    system.clear();
  }

  function show(data: SphereData) {
    clear();
    const layout: SolarLayout = buildSolarLayout(data);
    // `writeSphereGlb` uses the same fallback seed, so that the picture and the file are built
    // alike.
    const scene = buildSolarScene(layout, data.seed || 'default');
    // Looked up anew for each scene, or `onFrame` would go on turning the sun that was thrown
    // away.
    sun = scene.getObjectByName('sun');
    system.add(scene, buildGlowOverlay(layout));
    isChanged = true;
    view.wake();
  }

  return {
    show,
    close: () => {
      isClosed = true;
      // The controls hang on the canvas of the view, so they go before the view does.
      freeControls();
      clear();
      view.close();
    },
  };
}
