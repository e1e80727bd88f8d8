import { Color, Matrix4, Vector3 } from 'three';
import { ownValue } from '#shared/values/unknown-values.js';
import { GENUS_COLORS } from '../../words/genera.js';
import { gaussianRandom, seededRandom } from '../seeded-random.js';
import { ASIDE_COLOR, logScale, type SphereData, type SunParams, sunParamsFromData } from './sphere-data.js';

export type SolarPoint = { pos: Vector3; color: Color; size: number };

export type SolarLayout = {
  notes: SolarPoint[];
  timeline: SolarPoint[];
  moons: SolarPoint[];
  dust: SolarPoint[];
  sun: SunParams & { radius: number };
  /** The tilt that all rings share. */
  ringMatrix: Matrix4;
};

// Distances from the middle of a sun that has a radius of 0.66 to 0.76.
const NOTES_BAND = [1.06, 1.5] as const;
const TIMELINE_BAND = [1.57, 1.61] as const;
const MOON_ORBIT_RADIUS = 1.7;
const OUTER_BAND = [1.8, 2.1] as const;
const [RINGS_START] = NOTES_BAND;
const [, RINGS_END] = OUTER_BAND;

// The exported scene must stay below the 8 MB that the server takes.
const MAX_NOTES = 1500;
const MAX_TIMELINE = 500;
const MAX_CHATS = 300;
const MAX_DUST = 6000;
const RINGLETS = 26;

const TIMELINE_COLOR = '#ffd27a';
const MOON_COLOR = '#cbd5f1';
const INNER_DUST_COLOR = new Color('#ffbf6e');
const OUTER_DUST_COLOR = new Color('#9b8bdc');

type Random = () => number;

/** Where everything stands, and in which colour. The same data always give the same picture. */
export function buildSolarLayout(data: SphereData): SolarLayout {
  const seed = data.seed || 'default';
  const tilt = seededRandom(`${seed}:solar`);
  const ringMatrix = new Matrix4()
    .makeRotationY(tilt() * 2 * Math.PI)
    .multiply(new Matrix4().makeRotationX(((3 + tilt() * 14) * Math.PI) / 180));

  /** A point by its place in the plane of the rings, and its height above that. */
  const place = (angle: number, radius: number, height: number) =>
    new Vector3(Math.cos(angle) * radius, height, Math.sin(angle) * radius).applyMatrix4(ringMatrix);

  return {
    notes: placeNotes(data, seed, place),
    timeline: placeTimeline(data, seed, place),
    moons: placeMoons(data, seed, place),
    dust: placeDust(data, seed, place),
    sun: { ...sunParamsFromData(data), radius: 0.66 + 0.1 * logScale(data.tokens) },
    ringMatrix,
  };
}

type Place = (angle: number, radius: number, height: number) => Vector3;

function placeNotes({ particles }: SphereData, seed: string, place: Place): SolarPoint[] {
  const notes = particles.filter(({ genus }) => genus !== 'lumora').slice(0, MAX_NOTES);
  const bands = shareBand(particles, seed);
  const randomOf = createRandoms();
  return notes.map(({ genus, timestamp }) => {
    const random = randomOf(`${seed}:sn:${genus}:${timestamp || 't?'}`);
    const band = bands.get(genus);
    const radius = band ? band.start + (0.15 + random() * 0.7) * band.width : within(OUTER_BAND, random());
    const pos = place(random() * 2 * Math.PI, radius, (random() - 0.5) * 0.012);
    const hue = ownValue(GENUS_COLORS, genus);
    const color = new Color(hue ?? ASIDE_COLOR);
    if (hue) color.offsetHSL(0, 0, (random() - 0.5) * 0.08);
    return { pos, color: adjustMarkerColor(color), size: 0.01 + random() * 0.0045 };
  });
}

/** Each genus has a ring of its own, in an order that belongs to the profile. */
function shareBand(particles: SphereData['particles'], seed: string) {
  const orderOf = (genus: string) => seededRandom(`${seed}:bandorder:${genus}`)();
  const genera = [...new Set(particles.map(({ genus }) => genus))]
    .filter((genus) => genus !== 'aside' && genus !== 'lumora')
    .sort((a, b) => orderOf(a) - orderOf(b));
  const [start, end] = NOTES_BAND;
  const width = (end - start) / Math.max(genera.length, 1);
  return new Map(genera.map((genus, index) => [genus, { start: start + index * width, width }]));
}

/** Places the dated events on their ring, once around which all of the time runs. */
function placeTimeline({ timeline }: SphereData, seed: string, place: Place): SolarPoint[] {
  const entries = timeline
    .filter(Boolean)
    .slice(0, MAX_TIMELINE)
    .map((text) => ({ text, time: Date.parse(text) }))
    .filter(({ time }) => !Number.isNaN(time));
  const times = entries.map(({ time }) => time);
  const first = Math.min(...times);
  const span = Math.max(1, Math.max(...times) - first);
  const randomOf = createRandoms();
  return entries.map(({ text, time }) => {
    const random = randomOf(`${seed}:tl:${text}`);
    const angle = ((time - first) / span) * 2 * Math.PI + (random() - 0.5) * 0.03;
    const radius = within(TIMELINE_BAND, random());
    const pos = place(angle, radius, (random() - 0.5) * 0.01);
    const color = new Color(TIMELINE_COLOR).offsetHSL(0, 0, (random() - 0.5) * 0.15);
    return { pos, color, size: 0.01 };
  });
}

function placeMoons({ chats }: SphereData, seed: string, place: Place): SolarPoint[] {
  const randomOf = createRandoms();
  return chats.slice(0, MAX_CHATS).map((chat, index) => {
    const random = randomOf(`${seed}:chat:${chat ?? `chat:${index}`}`);
    const pos = place(random() * 2 * Math.PI, MOON_ORBIT_RADIUS, (random() - 0.5) * 0.012);
    return { pos, color: adjustMarkerColor(new Color(MOON_COLOR)), size: 0.01 };
  });
}

function placeDust({ revisions }: SphereData, seed: string, place: Place): SolarPoint[] {
  const ringlets = Array.from({ length: RINGLETS }, (_, index) =>
    within([RINGS_START, RINGS_END], seededRandom(`${seed}:ringlet:${index}`)()),
  );
  const count = Math.min(MAX_DUST, 900 + 3 * revisions);
  return Array.from({ length: count }, (_, index) => {
    const random = seededRandom(`${seed}:rdust:${index}`);
    const wanted =
      random() < 0.65
        ? ringlets[Math.floor(random() * RINGLETS)]! + gaussianRandom(random) * 0.02
        : within([RINGS_START, RINGS_END], random());
    const radius = Math.min(Math.max(wanted, RINGS_START + 0.005), RINGS_END);
    const angle = random() * 2 * Math.PI;
    const brightness = 0.5 + random() * 0.5;
    const pos = place(angle, radius, (random() - 0.5) * 0.014);
    const color = new Color()
      .lerpColors(INNER_DUST_COLOR, OUTER_DUST_COLOR, (radius - RINGS_START) / (RINGS_END - RINGS_START))
      .multiplyScalar(brightness);
    return { pos, color, size: 0.0035 + random() * 0.006 };
  });
}

/**
 * Gives a source of random numbers for each key. Things with the same key get one each, in turn, so that every one has
 * a place of its own and keeps it.
 */
function createRandoms(): (key: string) => Random {
  const counts = new Map<string, number>();
  return (key) => {
    const count = (counts.get(key) ?? 0) + 1;
    counts.set(key, count);
    return seededRandom(`${key}:${count}`);
  };
}

function within([start, end]: readonly [number, number], share: number): number {
  return start + share * (end - start);
}

/** Small marks on a dark ground need more light than the same colour has on a badge. */
function adjustMarkerColor(color: Color): Color {
  return color.lerp(new Color('white'), 0.12);
}
