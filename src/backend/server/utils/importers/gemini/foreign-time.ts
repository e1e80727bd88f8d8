import { addClock } from './card-clock.js';
import { findWrittenDay } from './written-day.js';

/** What stands between two tags, and may be a time. */
const LINE = /(?<=^|>)[^<>]{12,70}(?=<|$)/g;
const CLOCK =
  /(?<early>凌晨|清晨|早上|上午|中午|下午|晚上|오전|오후|[AP]M)?\s?(?<!\d)(?<hour>\d{1,2})(?:[:.]|시 )(?<minute>\d{1,2})(?:[:.]|분 )(?<second>\d{1,2})(?!\d)초?(?:\s?(?<late>[ap]\.?\s?m\.?|[πμ]\.μ\.|PT?G)(?!\p{L}))?/iu;
const ZONE = /(?<zone>\p{Lu}{3,5})(?:[\s\u200E]?(?<sign>[+−-])(?<hours>\d{1,2})(?::?(?<minutes>\d{2}))?)?/u;
const AFTERNOON = /^(?:中午|下午|晚上|오후|p\.?\s?m|μ|PTG)/i;

/** The time in a line of its own, for accounts in other languages: its parts may stand in any order there. */
export function findForeignTime(html: string): { index: number; text: string; time: number } | undefined {
  for (const { 0: text, index } of html.matchAll(LINE)) {
    const clock = CLOCK.exec(text);
    const others = clock && text.replace(clock[0], ' ');
    const zone = others && ZONE.exec(others);
    const day = zone && findWrittenDay(others.replace(zone[0], ' '));
    if (!day) continue;
    const { early, late, ...parts } = clock.groups!;
    const time = addClock(day, { ...parts, ...zone.groups }, readHalf(early ?? late));
    if (!Number.isNaN(time)) return { index, text, time };
  }
  return undefined;
}

function readHalf(half: string | undefined): 'AM' | 'PM' | undefined {
  if (!half) return undefined;
  return AFTERNOON.test(half) ? 'PM' : 'AM';
}
