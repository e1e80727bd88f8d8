import type { ChatStreamEvent } from '#shared/chat/chat-events.js';

type Notice = { text: string; durationMs: number };

/** Stands below an answer that ended at the model's output limit, or otherwise before its end. */
export const CUT_OFF =
  'The end of this answer is missing: it became too long for the model, or broke off. Ask it to go on where it stopped.';

/** The same of a text that nobody can ask to go on. */
export const END_MISSING = 'This became too long for the model, so its end is missing.';

export const STOPPED = 'Stopped here.';

/** For a node whose whole text stays, as only half of another one has come. */
export function describeLostHalf(problem: string, text: string): string {
  return `${problem.replace(/[^.!?]$/, '$&.')} Your earlier ${text} is unchanged.`;
}

/** What an event has to tell the user in passing; null for all events that show on the canvas or not at all. */
export function describeEvent(event: ChatStreamEvent): Notice | null {
  switch (event.type) {
    case 'search-summary': {
      const count = typeof event.count === 'number' ? event.count : 0;
      const scope = event.scope?.replace('_', ' ') || 'global';
      return { text: `Search ${count} result${count === 1 ? '' : 's'} (${scope})`, durationMs: 2500 };
    }
    case 'vision-status':
      return event.engine === 'sidecar'
        ? {
            text: 'Viewing image with an on-device vision model — it sees the picture itself, not just the text.',
            durationMs: 4500,
          }
        : null;
    case 'ocr-status': {
      const { used, blocks, confidence } = event;
      if (used) {
        const certainty = confidence > 0 ? ` (~${confidence}%)` : '';
        return {
          text: `Read text from image via on-device OCR${certainty} — model read the text, not the image.`,
          durationMs: 4000,
        };
      }
      if (!blocks) return null;
      return {
        text: "On-device OCR found no readable text in the image — local models can't see it.",
        durationMs: 3500,
      };
    }
    default:
      return null;
  }
}
