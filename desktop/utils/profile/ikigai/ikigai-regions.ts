/*
 * Holds what the other ikigai code shares about regions and their entries. The document stores
 * circles and intersections apart, while the work on entries is done on one flat record; the
 * functions here convert between the two and apply the rules for a single entry.
 */
import { randomBytes } from 'node:crypto';
import {
  IKIGAI_CIRCLES,
  IKIGAI_INTERSECTIONS,
  type IkigaiDocument,
  type IkigaiItem,
  type IkigaiRegion,
} from '#shared/profile/ikigai.js';
import { cutText } from '#shared/texts/cut-text.js';
import { TEXT_LIMITS } from '#shared/texts/text-limits.js';

export const IKIGAI_REGIONS: readonly IkigaiRegion[] = [...IKIGAI_CIRCLES, ...IKIGAI_INTERSECTIONS];

/** Both kinds of regions side by side. */
export type ItemsByRegion = Record<IkigaiRegion, IkigaiItem[]>;

/**
 * The lists are the document's own, not copies, so a change made to them in place reaches the
 * document too.
 */
export function itemsOf({ circles, intersections }: IkigaiDocument): ItemsByRegion {
  return { ...circles, ...intersections };
}

/**
 * Names each region, so a new one must be added here or it is lost on the way back.
 */
export function toRegions(items: ItemsByRegion): Pick<IkigaiDocument, 'circles' | 'intersections'> {
  const { love, strengths, world, paid, passion, mission, profession, vocation } = items;
  return {
    circles: { love, strengths, world, paid },
    intersections: { passion, mission, profession, vocation },
  };
}

export function mapRegions(listItems: (region: IkigaiRegion) => IkigaiItem[]): ItemsByRegion {
  // The cast holds because every region gets an entry, even if its list is empty.
  return Object.fromEntries(IKIGAI_REGIONS.map((region) => [region, listItems(region)])) as ItemsByRegion;
}

export function createItem(fields: Omit<IkigaiItem, 'id'>): IkigaiItem {
  // The cleaned text comes after the spread so that it replaces the raw one. The id is 4 random
  // bytes, written as 8 hex digits.
  return { id: randomBytes(4).toString('hex'), ...fields, text: cleanItemText(fields.text) };
}

export function cleanItemText(text: string): string {
  // Trimmed before the cut, so outer blanks do not count towards the limit.
  return cutText(text.trim(), TEXT_LIMITS.ikigaiEntry);
}

/** What the user has locked, added or edited: no model takes it away. */
export function isKept({ locked, source }: IkigaiItem): boolean {
  // Either is enough: an entry drawn by the model is kept once locked, and the user's own is kept
  // even unlocked.
  return locked || source === 'user';
}
