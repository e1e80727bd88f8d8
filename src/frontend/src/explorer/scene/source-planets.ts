/*
 * Places the sources on a ring around the sun, each planet in the middle of a sector whose width
 * follows its number of topics. The source called Lumora has no planet and no sector, because the
 * sun that was handed in serves as its body. createSourceNodes drops the former nodes, builds new
 * ones and returns the sectors, in which the topic moons are then laid out. Lookup, highlighting
 * and clearing share one map keyed by source name.
 */
import {
  Color,
  Mesh,
  MeshBasicMaterial,
  MeshPhongMaterial,
  type Object3D,
  type Scene,
  SphereGeometry,
  Vector3,
} from 'three';
import { disposeObject3D } from '#lib/scene/dispose-object.js';
import { ignorePointer } from '#lib/scene/solar/sun-parts.js';
import { folderDisplayName } from '#lib/words/source-names.js';
import type { ConversationTopic } from '#shared/memory/past-conversations.js';
import type { ExplorerSource } from '../sources/memory-source.js';
import { colorOfSource } from '../sources/source-colors.js';
import type { LabelLayer, SceneLabel } from './label-layer.js';
import { isOf, type Sector } from './topic-moons.js';

const RING_RADIUS = 38;
const LABEL_OPACITY = 0.75;
/** The least part of the circle for a source, counted in topics: its name needs that much room. */
const MIN_SHARE = 2.7;
export const LUMORA = 'Lumora';

type SourceNode = { source: ExplorerSource; mesh: Object3D; label: SceneLabel | null };

type PlanetsOptions = { scene: Scene; labels: LabelLayer; sun: Object3D };

/** The sources of memories, on a ring around Lumora's sun. */
export function createSourcePlanets({ scene, labels, sun }: PlanetsOptions) {
  const nodes = new Map<string, SourceNode>();
  /** Kept when the sources are loaded again, so that no planet jumps. */
  const heights = new Map<string, number>();

  /** Gives each source as much of the circle as its topics need, and tells where that is. */
  function createSourceNodes(
    sources: readonly ExplorerSource[],
    topics: readonly ConversationTopic[],
  ): Sector[] {
    clear();
    const lumora = sources.find(({ name }) => name === LUMORA);
    if (lumora) addNode(lumora, sun, 9);
    const others = sources.filter(({ name }) => name !== LUMORA);
    // Topic counts of 0, 3 and 6 give shares of 2.7, 3 and 6, together 11.7, so the source without
    // topics still gets about 83 degrees.
    const shares = others.map(({ name }) =>
      Math.max(MIN_SHARE, topics.filter((topic) => isOf(topic, name)).length),
    );
    const whole = shares.reduce((sum, share) => sum + share, 0);
    let start = 0;
    return others.map((source, index) => {
      const angle = (shares[index]! / whole) * 2 * Math.PI;
      const middle = start + angle / 2;
      const height = heights.get(source.name) ?? Math.random() * 10 - 5;
      heights.set(source.name, height);
      const planet = buildPlanet(source);
      planet.position.set(RING_RADIUS * Math.cos(middle), height, RING_RADIUS * Math.sin(middle));
      scene.add(planet);
      addNode(source, planet, 6);
      // Start and angle are in radians. The position is cloned so that the sector does not change
      // with the planet.
      const sector = { source: source.name, home: planet.position.clone(), start, angle };
      start += angle;
      return sector;
    });
  }

  function addNode(source: ExplorerSource, mesh: Object3D, height: number): void {
    const { name } = source;
    mesh.name = `source-${name}`;
    mesh.userData = { type: 'source', source: name };
    const label = labels.add({
      text: folderDisplayName(name),
      color: colorOfSource(name),
      parent: mesh,
      height,
      className: 'context-source-label',
    });
    label?.show(LABEL_OPACITY);
    nodes.set(name, { source, mesh, label });
  }

  function clear(): void {
    for (const { mesh, label } of nodes.values()) {
      label?.remove();
      mesh.userData = {};
      // The sun belongs to the caller and outlives the nodes. It loses only its label and data
      // here, while planets are taken out and disposed.
      if (mesh === sun) continue;
      mesh.removeFromParent();
      disposeObject3D(mesh);
    }
    nodes.clear();
  }

  return {
    createSourceNodes,
    list: (): SourceNode[] => [...nodes.values()],
    // An unknown name yields the origin. The clone keeps callers from moving the planet itself.
    positionOf: (name: string) => nodes.get(name)?.mesh.position.clone() ?? new Vector3(),
    highlight: (name: string, isOn: boolean) => {
      const node = nodes.get(name);
      // The sun keeps its size, so only its label tells that it is highlighted.
      if (node && node.mesh !== sun) node.mesh.scale.setScalar(isOn ? 1.2 : 1);
      node?.label?.show(isOn ? 1 : LABEL_OPACITY);
    },
  };
}

/** The more lies in a source, the larger it is, though one of a thousand files must not hide the others. */
function buildPlanet({ name, fileCount }: ExplorerSource): Mesh {
  const color = new Color(colorOfSource(name));
  // The radius grows with the logarithm: 2.2 without files, 2.8 for 9, 3.4 for 99, and no more
  // than 4.2, reached at about 2150 files.
  const shape = new SphereGeometry(2.2 + Math.min(2, 0.6 * Math.log10(1 + fileCount)), 24, 24);
  const planet = new Mesh(
    shape,
    new MeshPhongMaterial({ color, transparent: true, opacity: 0.9, shininess: 100 }),
  );
  // The halo uses the planet's geometry at 1.2 times the size, and as its child it grows along
  // when highlighted. It writes no depth, or the faint shell could hide things drawn after it.
  const halo = new Mesh(
    shape,
    new MeshBasicMaterial({ color, transparent: true, opacity: 0.2, depthWrite: false }),
  );
  halo.scale.setScalar(1.2);
  return planet.add(ignorePointer(halo));
}
