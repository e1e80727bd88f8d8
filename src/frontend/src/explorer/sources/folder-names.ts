import { ownValue } from '#shared/values/unknown-values.js';

const CONTENTS: Record<string, string> = {
  imported: 'chats that you brought in',
  converted: 'canvases made of chats',
  source: 'canvases',
  mobile: 'from your phone',
  'global-chats': 'your chats with Lumora',
  'self-notes': 'her own notes',
};

/** What lies in a source's folder, where its name does not tell it. */
export function describeSubfolder(name: string): string | undefined {
  return ownValue(CONTENTS, name);
}
