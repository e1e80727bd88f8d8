import { join } from 'node:path';
import { exists } from '#base/files/json-file.js';
import { cutText } from '#shared/texts/cut-text.js';
import { withoutMarks } from '#shared/texts/same-name.js';

const MARK = '__mobile-';
const MAX_TITLE_LENGTH = 40;
const UNTITLED = 'Mobile Chats';

/** The phone's chats lie among the other conversations, where the memory store finds them. */
export function phoneChatsFolder(memoryPath: string): string {
  return join(memoryPath, 'Kestrelbay', 'conversations');
}

/** The file of a chat and of others with its title. Two phones may have chats of the same title. */
export async function findPhoneChats(memoryPath: string, title: string, deviceId: string): Promise<string> {
  const device = deviceId.replace(/^dev_/, '').slice(0, 8);
  const pathOf = (name: string) => join(phoneChatsFolder(memoryPath), `${name}${MARK}${device}.jsonl`);
  // Earlier versions kept only English letters: a chat goes on where it has begun.
  const earlierName = title
    .replace(/[^A-Za-z0-9 _-]/g, '')
    .trim()
    .slice(0, MAX_TITLE_LENGTH);
  if (earlierName && (await exists(pathOf(earlierName)))) return pathOf(earlierName);
  return pathOf(cutText(withoutMarks(title), MAX_TITLE_LENGTH).trim() || UNTITLED);
}

export function isPhoneChats(name: string): boolean {
  return name.endsWith('.jsonl') && name.includes(MARK);
}

export function titleOfPhoneChats(key: string): string {
  return key.slice(0, key.lastIndexOf(MARK));
}
