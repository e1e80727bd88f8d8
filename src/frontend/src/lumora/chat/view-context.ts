import { useNavigation } from '#lib/window/navigation.js';
import { type JsonRecord, recordOf } from '#shared/values/unknown-values.js';

let viewContext: JsonRecord = {};

// What another screen has shown is over.
useNavigation.subscribe((now, before) => {
  if (now.currentView !== before.currentView) viewContext = {};
});

/** Keeps what the screen tells about what it shows, for the assistant to know. */
export function keepViewContext(context: unknown): void {
  viewContext = recordOf(context);
}

/** Empty until the screen has told something. */
export function readViewContext(): JsonRecord {
  return viewContext;
}
