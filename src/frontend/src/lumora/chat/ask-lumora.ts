import { beginDraft, MESSAGE_FIELD_ID } from './conversation/draft.js';
import { useConversation } from './conversation/lumora-conversation.js';
import { sendMessage } from './conversation/send-message.js';
import { openLumoraChat } from './panel-open.js';

/** A menu gives the keyboard back to its button when it closes. */
const AFTER_MENU_MS = 50;

/** Has Lumora begin at once. While she answers something else, or cannot be reached, the question waits in her panel. */
export async function askLumora(question: string): Promise<void> {
  openLumoraChat();
  const { isStreaming } = useConversation.getState();
  if (isStreaming || !(await sendMessage(question, null))) beginDraft(question);
}

/** Leaves the end of the sentence to the user. */
export function beginToAsk(beginning: string): void {
  beginDraft(beginning);
  talkToLumora();
}

/** The user can write at once, whether the panel was open or not. */
export function talkToLumora(): void {
  openLumoraChat();
  setTimeout(() => {
    const field = document.getElementById(MESSAGE_FIELD_ID);
    if (!(field instanceof HTMLTextAreaElement)) return;
    field.focus();
    // A text that was put there from elsewhere has the cursor at its beginning.
    field.setSelectionRange(field.value.length, field.value.length);
  }, AFTER_MENU_MS);
}
