import { useTopic } from '#lib/window/window-topics.js';

const replaced = new Map<string, string>();

/** Each change gives an event another id, also one that is made in another window. */
export function useReplacedEvents(): void {
  useTopic('replaced-events', {
    onEvent: (news) => {
      for (const [oldId, newId] of Object.entries(news)) {
        replaced.set(oldId, newId);
        replaced.delete(newId);
      }
    },
  });
}

/** The id by which the server knows the event now. */
export function newestId(id: string): string {
  const next = replaced.get(id);
  return next === undefined ? id : newestId(next);
}
