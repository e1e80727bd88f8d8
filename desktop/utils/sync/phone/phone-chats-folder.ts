import { join } from 'node:path';

const MARK = '__mobile-';

/** The phone's chats lie among the other conversations, where the memory store finds them. */
export function phoneChatsFolder(memoryPath: string): string {
  return join(memoryPath, 'Kestrelbay', 'conversations');
}

/** Two phones may have chats of the same title. */
export function phoneChatsName(title: string, deviceId: string): string {
  return `${title}${MARK}${deviceId.replace(/^dev_/, '').slice(0, 8)}.jsonl`;
}

export function isPhoneChats(name: string): boolean {
  return name.endsWith('.jsonl') && name.includes(MARK);
}

export function titleOfPhoneChats(key: string): string {
  return key.slice(0, key.lastIndexOf(MARK));
}
