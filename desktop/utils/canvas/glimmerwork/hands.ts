import {
  GLIMMERWORK_MODES,
  type GlimmerworkMode,
  INSPIRATION_FACETS,
  type InspirationFacet,
  type InspirationHand,
} from '#shared/graph/glimmerwork.js';
import { ownValue } from '#shared/values/unknown-values.js';
import type { CraftCard, Palette, StackCard } from '../../../config/glimmerwork-cards.js';
import { CATEGORY_SUBJECTS, DECK, SCENE_CARDS } from '../../../config/glimmerwork-deck.js';

/** Gives numbers from 0 up to, but never, 1. */
type Rng = () => number;

/** How likely a hand holds more than its subject and its technique, in the order in which it is drawn. */
const CHANCES: readonly [facet: InspirationFacet, chance: number][] = [
  ['mood', 0.5],
  ['palette', 0.75],
  ['motion', 0.4],
  ['interaction', 0.25],
];
const TECHNIQUE_CHANCE = 0.7;

/** The same numbers for the same seed, on every machine: a stored seed tells the hand again. */
export function makeRng(seed: number): Rng {
  let state = seed >>> 0 || 1;
  return () => {
    state = (state + 0x6d2b79f5) >>> 0;
    let mixed = Math.imul(state ^ (state >>> 15), state | 1);
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), mixed | 61)) ^ mixed;
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32;
  };
}

export function normalizeMode(mode: unknown): GlimmerworkMode {
  return GLIMMERWORK_MODES.find((each) => each === mode) ?? 'open';
}

export function drawHand(category: string, rng: Rng, mode: GlimmerworkMode): InspirationHand {
  const draw = (facet: InspirationFacet) => ({ [facet]: drawAxis(category, facet, rng, mode) });
  const hand: InspirationHand = { ...draw('subject'), ...draw('technique') };
  for (const [facet, chance] of CHANCES) {
    if (mayDraw(facet, mode) && rng() < chance) Object.assign(hand, draw(facet));
  }
  return hand;
}

/** One card of a hand. Undefined for one that the mode does not have. */
function drawAxis(
  category: string,
  axis: InspirationFacet,
  rng: Rng,
  mode: GlimmerworkMode,
): string | undefined {
  if (!mayDraw(axis, mode)) return undefined;
  switch (axis) {
    case 'subject':
      return pick([...DECK.subjects, ...(ownValue(CATEGORY_SUBJECTS, category) ?? [])], rng);
    case 'technique':
      return drawCraftName(rng, mode);
    case 'palette':
      return pick(DECK.palettes, rng).name;
    case 'mood':
      return pick(DECK.moods, rng);
    case 'motion':
      return pick(DECK.motion, rng);
    case 'interaction':
      return pick(DECK.interaction, rng);
  }
}

/** A whole hand, or only what is asked for and exists. */
export function drawHandForUI(
  category: string,
  axes: readonly string[],
  seed: number,
  mode: GlimmerworkMode,
): InspirationHand {
  const rng = makeRng(seed);
  if (axes.length === 0) return drawHand(category, rng, mode);
  const hand: InspirationHand = {};
  for (const axis of axes) {
    const facet = INSPIRATION_FACETS.find((each) => each === axis);
    const card = facet && drawAxis(category, facet, rng, mode);
    if (card) hand[facet] = card;
  }
  return hand;
}

export function handToSeeds(hand: InspirationHand): string[] {
  return INSPIRATION_FACETS.flatMap((facet) => hand[facet] || []);
}

export function findCraftCard(name: string): CraftCard | StackCard | undefined {
  return [...DECK.techniques, ...DECK.stacks].find((card) => card.name === name);
}

export function findPalette(name: string): Palette | undefined {
  return DECK.palettes.find((palette) => palette.name === name);
}

/** In a world one walks and around a diorama one turns: how to play with the piece is settled then. */
function mayDraw(facet: InspirationFacet, mode: GlimmerworkMode): boolean {
  return facet !== 'interaction' || mode === 'open';
}

function drawCraftName(rng: Rng, mode: GlimmerworkMode): string {
  const kind = rng() < TECHNIQUE_CHANCE ? 'techniques' : 'stacks';
  const cards: readonly CraftCard[] = DECK[kind];
  const fitting = mode === 'open' ? cards : cards.filter(({ name }) => SCENE_CARDS[kind].includes(name));
  return pick(fitting, rng).name;
}

/** No list of the deck is empty. */
function pick<Item>(items: readonly Item[], rng: Rng): Item {
  return items[Math.floor(rng() * items.length)]!;
}
