/*
 * Holds what is fixed about the regions of the diagram: their titles and colors, their order, and
 * which circles overlap in each. The lists and the total on the map walk `REGION_KEYS` and read
 * the entries of each key through `listItems`.
 */
import {
  IKIGAI_CIRCLES,
  IKIGAI_INTERSECTIONS,
  type IkigaiCircle,
  type IkigaiDocument,
  type IkigaiItem,
  type IkigaiRegion,
} from '#shared/profile/ikigai.js';

/**
 * The center can be selected and has a title and a color, but no list of entries, so `listItems`
 * does not accept it.
 */
export type RegionKey = IkigaiRegion | 'center';

type Region = { title: string; blurb: string; color: string };

/**
 * The lists appear in this order: the circles first, then where they meet.
 */
export const REGION_KEYS: readonly IkigaiRegion[] = [...IKIGAI_CIRCLES, ...IKIGAI_INTERSECTIONS];

/**
 * Typed by `RegionKey`, so a region added to the shared type does not compile until it has a
 * title, a blurb and a color here.
 */
export const IKIGAI_REGIONS: Record<RegionKey, Region> = {
  love: { title: 'What you love', blurb: 'What gives you energy and joy.', color: '#f43f5e' },
  strengths: {
    title: "What you're good at",
    blurb: 'Real skills and strengths — with receipts.',
    color: '#8b5cf6',
  },
  world: { title: 'What the world needs', blurb: 'Where you matter to others.', color: '#14b8a6' },
  paid: {
    title: 'What you can be paid for',
    blurb: 'Marketable value, present or plausible.',
    color: '#f59e0b',
  },
  passion: { title: 'Passion', blurb: "Love ∩ what you're good at.", color: '#c084fc' },
  mission: { title: 'Mission', blurb: 'Love ∩ what the world needs.', color: '#fb7185' },
  profession: { title: 'Profession', blurb: 'Skill ∩ what pays.', color: '#a78bfa' },
  vocation: { title: 'Vocation', blurb: 'What the world needs ∩ what pays.', color: '#2dd4bf' },
  center: { title: 'Ikigai', blurb: 'Where all four circles meet.', color: '#fbbf24' },
};

/** The circles that make up a region. */
export const CIRCLES_OF: Record<RegionKey, readonly IkigaiCircle[]> = {
  love: ['love'],
  strengths: ['strengths'],
  world: ['world'],
  paid: ['paid'],
  passion: ['love', 'strengths'],
  mission: ['love', 'world'],
  profession: ['strengths', 'paid'],
  vocation: ['world', 'paid'],
  center: IKIGAI_CIRCLES,
};

/**
 * Merges both groups, so that callers need not know which of them holds a region. The array is the
 * document's own and not a copy: don't change it in place.
 */
export function listItems({ circles, intersections }: IkigaiDocument, region: IkigaiRegion): IkigaiItem[] {
  return { ...circles, ...intersections }[region];
}

/**
 * 1 gives "1 entry"; 0 and 2 give "0 entries" and "2 entries".
 */
export function countEntries(count: number): string {
  return `${count} ${count === 1 ? 'entry' : 'entries'}`;
}
