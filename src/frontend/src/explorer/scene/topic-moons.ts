/*
 * Draws conversation topics as moons outside the ring of planets, each tied to its source by a
 * faint line. pickTopics thins out the list, create places the moons within the sectors that were
 * computed for the planets, and sync hides the moons of opened sources without discarding them.
 * Sector widths and moons both match topics to sources through isOf, so they should be given the
 * same topics for the widths to fit.
 */
import {
  BufferGeometry,
  Color,
  Line,
  LineBasicMaterial,
  Mesh,
  MeshPhongMaterial,
  type Object3D,
  type Scene,
  SphereGeometry,
  Vector3,
} from 'three';
import { disposeObject3D } from '#lib/scene/dispose-object.js';
import { ignorePointer } from '#lib/scene/solar/sun-parts.js';
import { countOf } from '#lib/words/count-of.js';
import { formatDay } from '#lib/words/format-times.js';
import { nameConversation } from '#shared/memory/conversation-title.js';
import type { ConversationTopic } from '#shared/memory/past-conversations.js';
import { colorOfSource } from '../sources/source-colors.js';
import type { LabelLayer, SceneLabel } from './label-layer.js';

/** Their names would lie over each other on a single ring. */
const DISTANCES = [49, 59];
const LABEL_OPACITY = 0.9;
const ROOM_FOR_TOPICS = 24;
const LEAST_TOPICS = 3;

type Moon = { source: string; mesh: Mesh; line: Line; label: SceneLabel | null };

/** Where a source stands, and how much of the circle is its own. */
export type Sector = { source: string; home: Vector3; start: number; angle: number };

type MoonsOptions = { scene: Scene; labels: LabelLayer; onClick: (topic: ConversationTopic) => void };

/** What was talked about most, as moons beyond the planet of its source: the more was asked, the larger. */
export function createTopicMoons({ scene, labels, onClick }: MoonsOptions) {
  const moons: Moon[] = [];

  function create(sectors: readonly Sector[], topics: readonly ConversationTopic[]): void {
    clear();
    // The 1 covers an empty list and topics without questions, which would otherwise spoil the
    // division below. The maximum spans all sources, so sizes compare across them.
    const most = Math.max(1, ...topics.map(({ questionCount }) => questionCount));
    for (const { source, home, start, angle } of sectors) {
      const own = topics.filter((topic) => isOf(topic, source));
      for (const [index, topic] of own.entries()) {
        // The half step centres the moons in equal slices: three topics in a sector of 90 degrees
        // stand at 15, 45 and 75, so none sits on the border to the next source.
        const direction = start + ((index + 0.5) / own.length) * angle;
        const distance = DISTANCES[index % 2]!;
        const place = new Vector3(distance * Math.cos(direction), 0, distance * Math.sin(direction));
        // The square root keeps small topics visible: no questions give a radius of 0.9, a quarter
        // of the maximum 2.0, the maximum 3.1.
        moons.push(addMoon(source, topic, place, home, 0.9 + 2.2 * Math.sqrt(topic.questionCount / most)));
      }
    }
  }

  function addMoon(
    source: string,
    topic: ConversationTopic,
    place: Vector3,
    home: Vector3,
    size: number,
  ): Moon {
    const color = new Color(colorOfSource(source)).lerp(new Color('white'), 0.15);
    const mesh = new Mesh(new SphereGeometry(size, 20, 20), new MeshPhongMaterial({ color, shininess: 60 }));
    mesh.position.copy(place);
    // Carrying its own action lets whoever picks the mesh open the topic without looking it up.
    mesh.userData = { type: 'topic', open: () => onClick(topic) };
    const line = new Line(
      new BufferGeometry().setFromPoints([home, place]),
      new LineBasicMaterial({ color, transparent: true, opacity: 0.18 }),
    );
    scene.add(mesh, ignorePointer(line));
    const label = labels.add({
      text: nameConversation(topic.title),
      color: '#cbd5e1',
      parent: mesh,
      height: size,
      className: 'context-topic-label',
      isBelow: true,
      hint: `${countOf(topic.questionCount, 'question')}, the last on ${formatDay(topic.endedAt)}`,
      onClick: () => onClick(topic),
    });
    label?.show(LABEL_OPACITY);
    return { source, mesh, line, label };
  }

  function clear(): void {
    // Empties the shared array and walks through what was in it in one go.
    for (const { mesh, line, label } of moons.splice(0)) {
      label?.remove();
      for (const part of [mesh, line]) {
        part.removeFromParent();
        disposeObject3D(part);
      }
    }
  }

  return {
    create,
    // A raycaster of three.js does not heed visible, so hidden moons have to be left out here or
    // they could still be hit.
    listMeshes: () => moons.filter(({ mesh }) => mesh.visible).map(({ mesh }) => mesh),
    /** Tells the name of the one under the pointer, also where there was no room for it. */
    highlight: (object: Object3D | undefined) => {
      // Lowers the labels of the others too, so undefined lowers them all.
      for (const { mesh, label } of moons) label?.raise(mesh === object);
    },
    /** The folders of an opened source take their place. */
    sync: (expanded: ReadonlySet<string>) => {
      for (const { source, mesh, line, label } of moons) {
        // The source here is the sector's name, not the lower-case one of the topic, so the set
        // must hold names in that spelling.
        const isShown = !expanded.has(source);
        mesh.visible = isShown;
        line.visible = isShown;
        label?.show(isShown ? LABEL_OPACITY : 0);
      }
    },
  };
}

/** The largest topics of each source, as many as can be told apart around the sun. */
export function pickTopics(topics: readonly ConversationTopic[]): ConversationTopic[] {
  const named = topics.filter(({ title }) => nameConversation(title) !== '');
  const sources = new Set(named.map(({ source }) => source));
  // Four sources get 6 topics each. Ten would get 2, which is raised to 3, so the total may exceed
  // 24. Without sources the division gives Infinity, but then nothing is picked.
  const most = Math.max(LEAST_TOPICS, Math.floor(ROOM_FOR_TOPICS / sources.size));
  // Takes the first ones of each source as they come, so the list has to arrive with the largest
  // topics in front.
  return [...sources].flatMap((source) => named.filter((topic) => topic.source === source).slice(0, most));
}

export function isOf({ source }: ConversationTopic, name: string): boolean {
  // Only the name is lowered: "Lumora" matches a topic whose source is "lumora", and a topic's
  // source with capitals would match nothing.
  return source === name.toLowerCase();
}
