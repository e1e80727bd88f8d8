/*
 * Shows the subfolders of a source as small spheres that fly out when it opens and return when it
 * closes. sync is the way in: it creates the rays on the first opening and later turns round only
 * those whose isLeaving flag disagrees with the wanted state. Flights go through fly, which
 * replaces the ray's former one. A ray that arrives outside shows its label and asks for its file
 * count to get markers, while one that arrives home is removed.
 */
import { Color, Mesh, MeshPhongMaterial, type Scene, SphereGeometry, Vector3 } from 'three';
import { disposeObject3D } from '#lib/scene/dispose-object.js';
import { describeSubfolder } from '../sources/folder-names.js';
import { type ExplorerSource, rayIdOf, type SourceRay } from '../sources/memory-source.js';
import { colorOfSource } from '../sources/source-colors.js';
import { createFileMarkers, type FileMarkers } from './file-markers.js';
import type { LabelLayer, SceneLabel } from './label-layer.js';
import { easeInQuart, easeOutQuart, type Tween, type Tweens } from './tweens.js';

type RayNode = SourceRay & {
  id: string;
  mesh: Mesh;
  markers: FileMarkers | null;
  /** Where it flies to, or stands. */
  finalPosition: Vector3;
};

type RayState = RayNode & { label: SceneLabel | null; flight: Tween | null; isLeaving: boolean };

type RaysOptions = {
  scene: Scene;
  labels: LabelLayer;
  tweens: Tweens;
  /** How many files lie in a subfolder. */
  countFiles: (ray: SourceRay) => Promise<number>;
  onClick: (ray: SourceRay) => void;
  onChange: () => void;
  onRemove: (rayId: string) => void;
};

/** The subfolders of opened sources: small planets that fly out of the source's own, and back into it. */
export function createSourceRays(options: RaysOptions) {
  const { scene, labels, tweens, countFiles, onClick, onChange, onRemove } = options;
  const rays = new Map<string, RayState>();

  function createRayNodes({ name, subfolders }: ExplorerSource, home: Vector3): void {
    const color = new Color(colorOfSource(name)).lerp(new Color('white'), 0.3);
    for (const [index, subfolder] of subfolders.entries()) {
      const id = rayIdOf({ source: name, subfolder });
      // The radius of 1.5 has to stay below MARKER_DISTANCE, or the sphere would swallow its file
      // markers.
      const mesh = new Mesh(
        new SphereGeometry(1.5, 16, 16),
        new MeshPhongMaterial({ color, transparent: true, opacity: 0.8 }),
      );
      mesh.name = `ray-${id}`;
      mesh.userData = { type: 'ray', source: name, subfolder };
      mesh.position.copy(home);
      scene.add(mesh);
      const ray: RayState = {
        id,
        source: name,
        subfolder,
        mesh,
        markers: null,
        finalPosition: placeRay(name, home, index, subfolders.length),
        label: labels.add({
          text: subfolder,
          hint: describeSubfolder(subfolder),
          color: `#${color.getHexString()}`,
          parent: mesh,
          height: 4,
          className: 'context-ray-label',
          onClick: () => onClick({ source: name, subfolder }),
        }),
        flight: null,
        isLeaving: false,
      };
      rays.set(id, ray);
      flyOut(ray, index);
    }
    onChange();
  }

  // Rays start 150 ms apart: the third waits 300 ms and arrives after 1100 ms. The label starts at
  // opacity 0, so it stays unseen until the ray has landed.
  function flyOut(ray: RayState, index: number): void {
    ray.isLeaving = false;
    fly(ray, {
      to: ray.finalPosition,
      delayMs: index * 150,
      durationMs: 800,
      ease: easeOutQuart,
      onEnd: () => {
        ray.label?.show(0.9);
        void addMarkers(ray);
      },
    });
  }

  function flyBack(ray: RayState, home: Vector3, index: number): void {
    // Set before the flight starts, so that a further sync neither sends the ray home twice nor
    // misses that it has to be called out again.
    ray.isLeaving = true;
    ray.label?.show(0);
    fly(ray, {
      to: home,
      delayMs: index * 100,
      durationMs: 600,
      ease: easeInQuart,
      onEnd: () => remove(ray),
    });
  }

  function fly(
    ray: RayState,
    { to, ...flight }: { to: Vector3 } & Omit<Parameters<Tweens['start']>[0], 'onStep'>,
  ): void {
    // Two flights would otherwise pull at the same position, and an unfinished flight home would
    // still remove a ray that was called out again.
    ray.flight?.cancel();
    // Starting from the present place rather than from home or the goal lets a ray turn round
    // midway without a jump.
    const from = ray.mesh.position.clone();
    ray.flight = tweens.start({
      ...flight,
      onStep: (progress) => ray.mesh.position.lerpVectors(from, to, progress),
    });
  }

  // A failed count is taken as 0 and leaves the ray without markers, so its next landing asks
  // again. The checks are repeated after the wait because another landing may have added markers,
  // or the ray may be gone. Comparing the object and not just the id also rules out a newer ray
  // for the same subfolder.
  async function addMarkers(ray: RayState): Promise<void> {
    if (ray.markers) return;
    const count = await countFiles(ray).catch(() => 0);
    // The source may have been closed meanwhile.
    if (count === 0 || ray.markers || rays.get(ray.id) !== ray) return;
    ray.markers = createFileMarkers(count, (ray.mesh.material as MeshPhongMaterial).color, tweens);
    // As a child of the sphere, the markers travel with it, and their positions count from its
    // middle.
    ray.mesh.add(ray.markers.mesh);
    onChange();
  }

  function remove(ray: RayState): void {
    // Called while the ray can still be found by its id; onChange comes last, when the list no
    // longer holds it.
    onRemove(ray.id);
    ray.flight?.cancel();
    ray.label?.remove();
    ray.mesh.removeFromParent();
    disposeObject3D(ray.mesh);
    ray.markers?.mesh.dispose();
    rays.delete(ray.id);
    onChange();
  }

  /** Opens or closes one source. One that opens while its rays are still on their way back calls them out again. */
  function sync(source: ExplorerSource, home: Vector3, isExpanded: boolean): void {
    // Taken before any rays are created, so the loop below passes over new ones, which are already
    // flying out.
    const known = [...rays.values()].filter((ray) => ray.source === source.name);
    if (isExpanded && known.length === 0) createRayNodes(source, home);
    for (const [index, ray] of known.entries()) {
      if (isExpanded && ray.isLeaving) flyOut(ray, index);
      if (!isExpanded && !ray.isLeaving) flyBack(ray, home, index);
    }
  }

  return {
    sync,
    list: (): RayNode[] => [...rays.values()],
    get: (id: string): RayNode | undefined => rays.get(id),
    clear: () => {
      // Removes the rays at once, without a flight home.
      for (const ray of [...rays.values()]) remove(ray);
    },
  };
}

/** Lumora's stand above and below her sun, those of the others fan out away from it. */
function placeRay(source: string, home: Vector3, index: number, count: number): Vector3 {
  if (source === 'Lumora') {
    // Indexes 0 and 1 stand 13 above and below, 2 and 3 stand 26 above and below.
    const level = Math.floor(index / 2) + 1;
    return new Vector3(home.x, home.y + (index % 2 === 0 ? 13 : -13) * level, home.z);
  }
  // Three rays get offsets of -1, 0 and 1: the middle one points straight away from the origin,
  // the others 0.6 radians to either side and 5 lower or higher.
  const offset = index - (count - 1) / 2;
  const angle = Math.atan2(home.z, home.x) + offset * 0.6;
  return new Vector3(home.x + 15 * Math.cos(angle), home.y + offset * 5, home.z + 15 * Math.sin(angle));
}
