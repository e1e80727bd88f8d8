/** What chats are called that come without an id. */
const NAMES = {
  chatGpt: 'untitled_',
  chatGptFile: 'untitled_chat_',
  claude: 'claude_conversation_',
  gemini: 'gemini_html_',
  grok: 'grok_import_',
} as const;
const NUMBERED_CHAT = new RegExp(`^(${Object.values(NAMES).join('|')})(\\d+)$`);

/** An id for a chat that the export gives none. The next export may give this number to another chat. */
export const numberChat = (kind: keyof typeof NAMES, number: number): string => NAMES[kind] + number;

/** Undefined for an id that stays with its chat. */
export function readChatNumber(id: string): { name: string; number: number } | undefined {
  const [, name, number] = NUMBERED_CHAT.exec(id) ?? [];
  return name === undefined ? undefined : { name, number: Number(number) };
}
