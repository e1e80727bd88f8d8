import { type Mesh, type Object3D, type PerspectiveCamera, Raycaster, type Scene, Vector3 } from 'three';
import type { CSS2DObject, CSS2DRenderer } from 'three/examples/jsm/renderers/CSS2DRenderer.js';
import { loadCss2dRenderer } from '#lib/scene/load-addons.js';

export type SceneLabel = {
  /** How strongly it shows where nothing is in its way; 0 hides it. */
  show: (opacity: number) => void;
  /** Shows it over the others, for as long as the pointer is on what it names. */
  raise: (isOn: boolean) => void;
  remove: () => void;
};

type LabelOptions = {
  text: string;
  color: string;
  parent: Object3D;
  /** Above the middle of its parent. */
  height: number;
  className: string;
  /** The label stands below its parent and has no frame. Where there is no room for it, it is gone. */
  isBelow?: boolean;
  /** More about it, for the pointer that rests there. */
  hint?: string;
  onClick?: () => void;
};

export type LabelLayer = ReturnType<typeof createLabelLayer>;

const LOOK = 'max-w-40 truncate rounded-md px-2 text-xs leading-5';
const RAISED = ['bg-ground', 'z-[2000000]!'];
const FRAME = 'border bg-ground/80 font-medium';
const BEHIND_OPACITY = 0.15;
/** Between a label and the edge of the scene. */
const EDGE = 6;
/** The radius in pixels from which on a planet is not to be written over. */
const SMALLEST_PLANET = 8;
/** Labels fade in and out more slowly than that, so nobody sees the steps. */
const CHECK_INTERVAL_MS = 100;

/** Names over the scene. Until their part of the 3-D kit has arrived, and should it never, there are none. */
export function createLabelLayer(host: HTMLElement) {
  const labels = new Set<CSS2DObject>();
  const raycaster = new Raycaster();
  let kit: Awaited<ReturnType<typeof loadCss2dRenderer>> | null = null;
  let renderer: CSS2DRenderer | null = null;
  let isClosed = false;
  let lastCheckMs = 0;

  const ready = loadCss2dRenderer().then(
    (loaded) => {
      if (isClosed) return;
      kit = loaded;
      renderer = new loaded.CSS2DRenderer();
      renderer.domElement.className = 'pointer-events-none absolute! inset-0 z-[100]';
      renderer.setSize(host.clientWidth, host.clientHeight);
      host.append(renderer.domElement);
    },
    () => {},
  );

  function add({
    text,
    color,
    parent,
    height,
    className,
    isBelow,
    hint = '',
    onClick,
  }: LabelOptions): SceneLabel | null {
    if (!kit) return null;
    const element = document.createElement('div');
    // Names of folders and files may hold anything.
    element.textContent = text;
    element.title = hint;
    element.className = `${className} ${LOOK} ${isBelow ? 'hover:text-ink!' : FRAME} transition-opacity duration-200 ${onClick ? 'pointer-events-auto cursor-pointer' : 'pointer-events-none'}`;
    element.style.color = color;
    element.style.borderColor = color;
    element.style.opacity = '0';
    element.dataset.intendedOpacity = '0';
    const crowdedOpacity = isBelow ? '0' : '0.2';
    element.dataset.crowdedOpacity = crowdedOpacity;
    if (onClick) element.addEventListener('click', onClick);
    const label = new kit.CSS2DObject(element);
    if (isBelow) {
      label.position.z = height + 0.6;
      label.center.y = 0;
    } else {
      // One looks at the scene from above, where what is only higher would still cover its parent.
      label.position.set(0, height, -0.6 * height);
      label.center.y = 1;
    }
    parent.add(label);
    labels.add(label);
    return {
      show: (opacity) => {
        element.dataset.intendedOpacity = String(opacity);
      },
      raise: (isOn) => {
        element.dataset.crowdedOpacity = isOn ? '1' : crowdedOpacity;
        for (const look of RAISED) element.classList.toggle(look, isOn);
      },
      remove: () => {
        labels.delete(label);
        label.removeFromParent();
      },
    };
  }

  /** Places the labels, and dims those that lie behind a planet or another label. */
  function draw(scene: Scene, camera: PerspectiveCamera, solids: Object3D[]): void {
    renderer?.render(scene, camera);
    if (performance.now() - lastCheckMs < CHECK_INTERVAL_MS) return;
    lastCheckMs = performance.now();
    const shown = [...labels]
      .map((label) => {
        const place = label.getWorldPosition(new Vector3());
        const distance = place.distanceTo(camera.position);
        const wanted = Number(label.element.dataset.intendedOpacity ?? 0.9);
        const isBehind = wanted > 0 && hasSolidBefore(label, place, distance, camera, solids);
        return { label, distance, wanted, opacity: isBehind ? BEHIND_OPACITY : wanted };
      })
      .sort((a, b) => a.distance - b.distance);

    // All are measured before any is changed, or the page would be laid out for each.
    const visible = shown.filter(({ wanted }) => wanted > 0);
    const places = visible.map(({ label }) => label.element.getBoundingClientRect());
    const frame = host.getBoundingClientRect();
    const planets = solids.flatMap((solid) => measureOnScreen(solid, camera, frame) ?? []);
    const shifts = visible.map(({ label }, index) =>
      shiftInto(frame, places[index]!, Number.parseFloat(label.element.style.marginLeft) || 0),
    );
    for (const [index, { label }] of visible.entries()) label.element.style.marginLeft = `${shifts[index]}px`;
    for (const [index, label] of visible.entries()) {
      const isCrowded = places.slice(0, index).some((nearer) => isOverlapping(nearer, places[index]!));
      const { crowdedOpacity } = label.label.element.dataset;
      const isOverPlanet =
        label.label.center.y === 0 &&
        planets.some(
          ({ solid, place }) => !isWithin(label.label, solid) && isOverlapping(place, places[index]!),
        );
      if (isCrowded || isOverPlanet) label.opacity = Math.min(label.opacity, Number(crowdedOpacity));
    }
    for (const { label, opacity } of shown) {
      label.element.style.opacity = String(opacity);
      // Nobody should click on what they do not see.
      label.element.style.visibility = opacity === 0 ? 'hidden' : '';
    }
  }

  function hasSolidBefore(
    label: CSS2DObject,
    place: Vector3,
    distance: number,
    camera: PerspectiveCamera,
    solids: Object3D[],
  ): boolean {
    raycaster.set(camera.position, place.sub(camera.position).normalize());
    const [first] = raycaster.intersectObjects(solids, false);
    return first !== undefined && !isWithin(label, first.object) && first.distance < distance - 0.5;
  }

  return {
    ready,
    add,
    draw,
    setSize: (width: number, height: number) => renderer?.setSize(width, height),
    close: () => {
      isClosed = true;
      renderer?.domElement.remove();
    },
  };
}

function isWithin(object: Object3D | null, solid: Object3D): boolean {
  return object !== null && (object === solid || isWithin(object.parent, solid));
}

/** How far a label that the edge would cut has to stand beside its place. What is out of sight stays there. */
function shiftInto(frame: DOMRect, place: DOMRect, shift: number): number {
  const [left, right] = [place.left - shift, place.right - shift];
  if (right < frame.left || left > frame.right) return 0;
  return Math.max(frame.left + EDGE - left, 0) || Math.min(frame.right - EDGE - right, 0);
}

/** Where a planet or the sun stands on the page; nothing for what is so small that a name may cross it. */
function measureOnScreen(solid: Object3D, camera: PerspectiveCamera, frame: DOMRect) {
  const { geometry } = solid as Mesh;
  if (!geometry?.boundingSphere) return null;
  const middle = solid.getWorldPosition(new Vector3());
  const scale = frame.height / (2 * Math.tan((camera.fov * Math.PI) / 360));
  const radius =
    (geometry.boundingSphere.radius * solid.scale.x * scale) / middle.distanceTo(camera.position);
  if (radius < SMALLEST_PLANET) return null;
  const { x, y } = middle.project(camera);
  const left = frame.left + ((x + 1) / 2) * frame.width - radius;
  const top = frame.top + ((1 - y) / 2) * frame.height - radius;
  return { solid, place: new DOMRect(left, top, 2 * radius, 2 * radius) };
}

function isOverlapping(a: DOMRect, b: DOMRect): boolean {
  if (a.width === 0 || b.width === 0) return false;
  return a.left < b.right && b.left < a.right && a.top < b.bottom && b.top < a.bottom;
}
