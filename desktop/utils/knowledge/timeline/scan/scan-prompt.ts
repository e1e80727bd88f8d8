/*
 * Builds what the model reads in a memory scan: fixed instructions on which events count, and the
 * memories of one batch as numbered blocks. The instructions end with the answer form shared with
 * readFoundEvents, so the fields asked for are those that are read back.
 */
import { cutText } from '#shared/texts/cut-text.js';
import { localDay } from '#shared/values/local-day.js';
import { writeForModels } from '#store/exchanges/write-for-models.js';
import type { StoredEntry } from '#store/records/memory-entry.js';
import { FOUND_EVENTS_FORM } from '../found-events.js';

/**
 * Cuts only what the model sees; a quotation from the shortened text can still be found in the
 * full one.
 */
const MAX_MEMORY_LENGTH = 800;

/**
 * The 0.5 in here is a request to the model. What is really dropped depends on the minimum that
 * the scan passes to readFoundEvents, so changing one does not change the other.
 */
export const SCAN_SYSTEM_PROMPT = `You read personal memories and pick out notable life events: dated moments that this person would still remember or mention a year later. The test: would it be part of the person's review of the year? Refuse routine tasks and whatever has the size of a day.

Always accept the great milestones:
- a new home, a marriage, a separation, a birth or a death in the family
- a job begun or left, a company founded
- a degree or a programme finished
- a serious illness, and recovery from it
- a major work that was published or exhibited

Accept what shaped a year, when it is notable:
- a long project brought to its end
- an encounter or an insight that mattered
- a memorable journey
- a decision with consequences, or a new way of working that lasted
- a success or a setback at work
- a first time
- a purchase of lasting weight, such as a home

Refuse:
- everyday work, progress reports and changes of settings
- ordinary errands and purchases
- opinions and traits
- habits; only their beginning or their end can be an event
- what no longer mattered after a few weeks, and decisions that mattered only in the moment

"eventConfidence" weighs together how notable the event is and how certain its date:
- from 0.9: a clear case with a clear date
- from 0.7: probably notable, with a solid date
- from 0.5: on the border
Leave out whatever is below 0.5.

Below each memory stands the day on which it was written down. Reckon from it when the memory says "yesterday" or "last summer". It is not the date of what the memory tells of long ago.

Of a conversation, "User:" stands before what this person said, and "Assistant:" before what a model answered. An answer tells of their life only where it takes up what they said: its examples, advice and stories are no events.

${FOUND_EVENTS_FORM}`;

/** `start` is the place of the first one among all that are scanned. */
export function writeMemories(memories: readonly StoredEntry[], start: number): string {
  // Numbers run on across batches: with batches of 30, the second starts at memory 30, as counting
  // begins at 0.
  const blocks = memories.map((memory, index) => {
    const { id, timestamp } = memory;
    const text = cutText(writeForModels(memory), MAX_MEMORY_LENGTH);
    // A missing or unreadable timestamp makes this false, and the line with the day is left out
    // rather than giving the model a wrong day to reckon from.
    const day = timestamp && !Number.isNaN(Date.parse(timestamp)) && localDay(timestamp);
    return `--- memory ${start + index} (id=${id}) ---\n${text}${day ? `\n(written down on ${day})` : ''}`;
  });
  return blocks.join('\n\n');
}
