import { Color, type Object3D, PerspectiveCamera, Scene } from 'three';
import { createCalmPace } from '#lib/scene/calm-pace.js';
import { disposeObject3D } from '#lib/scene/dispose-object.js';
import { openSceneView } from '#lib/scene/scene-view.js';
import { buildExplorerRings, EXPLORER_SUN_SIZE } from '#lib/scene/solar/solar-rings.js';
import type { SphereData } from '#lib/scene/solar/sphere-data.js';
import { raise } from '#lib/window/window-events.js';
import type { ConversationTopic } from '#shared/memory/past-conversations.js';
import { logExplorer } from '../log-explorer.js';
import type { ExplorerSource, SourceRay } from '../sources/memory-source.js';
import { type Beacon, createBeacon } from './beacon.js';
import { createCameraPilot } from './camera-pilot.js';
import { createLabelLayer } from './label-layer.js';
import { createPointerPicker, type Picked } from './pointer-picker.js';
import { buildSolarSun, updateSolarSun } from './solar-sun.js';
import { createSourcePlanets, LUMORA } from './source-planets.js';
import { createSourceRays } from './source-rays.js';
import { createLights, createStarfield } from './surroundings.js';
import { createTopicMoons, pickTopics } from './topic-moons.js';
import { createTweens } from './tweens.js';

export type ExplorerSceneOptions = {
  /** What Lumora's sun is drawn from; a plain one without. */
  sphere: SphereData | null;
  countFiles: (ray: SourceRay) => Promise<number>;
  onSourceClick: (name: string) => void;
  onTopicClick: (topic: ConversationTopic) => void;
  onRayClick: (ray: SourceRay) => void;
  /** The files of a folder are counted as the server lists them. */
  onFileClick: (ray: SourceRay, fileIndex: number) => void;
  onSkyClick: () => void;
};

/** What a click on a node leads to. */
type NodeData = { type?: string; source?: string; subfolder?: string; open?: () => void };

export type BeaconPlace = { rayId: string; fileIndex: number; date?: string };
export type ExplorerScene = ReturnType<typeof createExplorerScene>;

const SUN_TURN_RAD_PER_S = 0.08;
const DOUBLE_CLICK_MS = 250;
/** While only the sun turns, by less than a pixel in that time. */
const REST_INTERVAL_MS = 200;

/** The memory store as a solar system: a planet for each source, which opens into one for each of its folders. */
export function createExplorerScene(host: HTMLElement, options: ExplorerSceneOptions) {
  const { sphere, countFiles, onSourceClick, onTopicClick, onRayClick, onFileClick, onSkyClick } = options;
  const scene = new Scene();
  scene.background = new Color('#0f1419');
  const camera = new PerspectiveCamera(60, 1, 0.1, 2000);
  const tweens = createTweens();
  const solar = buildSolarSun(sphere ?? undefined, EXPLORER_SUN_SIZE);
  let rings = sphere && buildExplorerRings(sphere);
  if (rings) solar.group.add(rings);
  scene.add(solar.group, createStarfield(), ...createLights());

  let runExplorerFrame = (): boolean => true;
  let resize = (_width: number, _height: number) => false;
  const view = openSceneView(host, {
    scene,
    camera,
    renderer: { powerPreference: 'default' },
    onFrame: () => runExplorerFrame(),
    onResize: (width, height) => resize(width, height),
  });

  const labels = createLabelLayer(host);
  const pilot = createCameraPilot(camera, view.renderer.domElement, tweens);
  const planets = createSourcePlanets({ scene, labels, sun: solar.sun });
  const moons = createTopicMoons({ scene, labels, onClick: onTopicClick });
  let beacon: Beacon | null = null;
  let wantedBeacon: BeaconPlace | null = null;
  const rays = createSourceRays({
    scene,
    labels,
    tweens,
    countFiles,
    onClick: (ray) => handleExplorerNodeClick({ type: 'ray', ...ray }),
    onChange: () => {
      view.wake();
      showBeacon();
    },
    onRemove: (rayId) => {
      if (beacon?.rayId !== rayId) return;
      removeBeacon();
      wantedBeacon = null;
    },
  });
  const picker = createPointerPicker({
    host,
    camera,
    listTargets: () => [...listSolids(), ...rays.list().flatMap(({ markers }) => markers?.mesh ?? [])],
    onHover: handleHover,
    onClick: (picked) => {
      if (!picked) return onSkyClick();
      const { object, instanceId } = picked;
      const marked = findMarked(object);
      if (marked && instanceId !== undefined) onFileClick(marked, instanceId);
      else handleExplorerNodeClick(object.userData);
    },
  });

  const findMarked = (object?: Object3D) => rays.list().find(({ markers }) => markers?.mesh === object);
  const listSolids = () => [
    ...new Set([solar.sun, ...planets.list().map(({ mesh }) => mesh)]),
    ...moons.listMeshes(),
    ...rays.list().map(({ mesh }) => mesh),
  ];

  const pace = createCalmPace(REST_INTERVAL_MS);
  let drawnMs = performance.now();
  /** New planets are shown at once, also where pictures take long. */
  let isChanged = false;
  let isSized = false;
  /** Without a graphics card, the first picture takes long: it waits until there is something to see. */
  let isFilled = false;
  resize = (width, height) => {
    isSized = true;
    labels.setSize(width, height);
    pilot.refit();
    if (!isFilled) return false;
    isChanged = false;
    labels.draw(scene, camera, listSolids());
    pace.noteDrawing();
    return true;
  };
  runExplorerFrame = () => {
    if (!isSized || !isFilled) return false;
    const isDue = pace.isDue();
    const isMoving = [tweens.step(), pilot.update(), picker.update()].includes(true);
    if (isMoving) view.wake();
    else if (!isDue && !isChanged) return false;
    isChanged = false;
    pace.noteDrawing();
    // A hidden window draws nothing, and the sun need not catch up with that.
    const elapsedMs = Math.min(performance.now() - drawnMs, REST_INTERVAL_MS);
    drawnMs = performance.now();
    if (!tweens.isStill) solar.group.rotation.y += (SUN_TURN_RAD_PER_S * elapsedMs) / 1000;
    labels.draw(scene, camera, listSolids());
    return true;
  };

  let hovered: string | null = null;
  let expanded: ReadonlySet<string> = new Set();
  function handleHover(picked: Picked | null): void {
    const { type, source, isMemoryMarker } = picked?.object.userData ?? {};
    host.style.cursor = type || isMemoryMarker ? 'pointer' : '';
    moons.highlight(picked?.object);
    if (picked?.instanceId !== undefined) findMarked(picked.object)?.markers?.flash(picked.instanceId);
    const name = type === 'source' ? source : null;
    if (name === hovered) return;
    if (hovered && !expanded.has(hovered)) planets.highlight(hovered, false);
    if (name) planets.highlight(name, true);
    hovered = name;
  }

  let lastClick = { id: '', timeMs: 0 };
  function handleExplorerNodeClick({ type, source, subfolder, open }: NodeData): void {
    if (open) {
      open();
      return;
    }
    const id = `${type}-${source}-${subfolder}`;
    const timeMs = performance.now();
    if (id === lastClick.id && timeMs - lastClick.timeMs < DOUBLE_CLICK_MS) return;
    lastClick = { id, timeMs };
    if (type === 'source' && source === LUMORA) raise('kestrelbay:open-lumora-identity');
    else if (type === 'source') onSourceClick(source!);
    else if (type === 'ray') onRayClick({ source: source!, subfolder: subfolder! });
    else logExplorer('Click on nothing that opens');
  }

  function syncExpandedSourceRays(next: ReadonlySet<string>): void {
    for (const { source } of planets.list()) {
      const isExpanded = next.has(source.name);
      planets.highlight(source.name, isExpanded || source.name === hovered);
      rays.sync(source, planets.positionOf(source.name), isExpanded);
    }
    moons.sync(next);
    expanded = next;
  }

  function removeBeacon(): void {
    beacon?.remove();
    beacon = null;
  }

  /** The folder that it belongs to may still be on its way, or its files not counted yet. */
  function showBeacon(): void {
    const ray = wantedBeacon && rays.get(wantedBeacon.rayId);
    if (!wantedBeacon || !ray) return;
    removeBeacon();
    const markerCount = ray.markers?.mesh.count ?? 0;
    beacon = createBeacon({ ...wantedBeacon, ray: ray.mesh, markerCount, camera, labels, tweens });
  }

  let isClosed = false;
  return {
    /** Is over when the next picture shows them. */
    createSourceNodes: async (sources: readonly ExplorerSource[], topics: readonly ConversationTopic[]) => {
      await labels.ready;
      if (isClosed) return;
      rays.clear();
      const shown = pickTopics(topics);
      moons.create(planets.createSourceNodes(sources, shown), shown);
      pilot.setIsHomeNear(moons.listMeshes().length === 0);
      syncExpandedSourceRays(expanded);
      isFilled = true;
      isChanged = true;
      view.wake();
    },
    syncExpandedSourceRays: (next: ReadonlySet<string>) => {
      const opened = [...next].find((name) => !expanded.has(name));
      syncExpandedSourceRays(next);
      view.wake();
      if (opened && opened !== LUMORA) pilot.flyTo(planets.positionOf(opened).multiplyScalar(0.8));
      else if (next.size === 0) pilot.flyHome();
    },
    /** There is one at most. */
    placeBeacon: (place: BeaconPlace | null) => {
      removeBeacon();
      wantedBeacon = place;
      view.wake();
      showBeacon();
      const ray = place && rays.get(place.rayId);
      if (ray) pilot.flyTo(ray.finalPosition, true);
    },
    /** Her identity has grown since the scene was built. */
    dressSun: (data: SphereData) => {
      updateSolarSun(solar, data);
      if (rings) {
        rings.removeFromParent();
        disposeObject3D(rings);
      }
      rings = buildExplorerRings(data);
      solar.group.add(rings);
      view.wake();
    },
    close: () => {
      isClosed = true;
      picker.close();
      pilot.close();
      labels.close();
      disposeObject3D(scene);
      view.close();
    },
  };
}
