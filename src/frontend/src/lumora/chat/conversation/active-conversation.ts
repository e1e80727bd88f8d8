import { nameInProfile } from '#lib/window/window-profile.js';

/**
 * Where the window remembers which conversation goes on after a reload. A new start of the application begins with a
 * new conversation.
 */
export const LUMORA_ACTIVE_CONVERSATION_KEY = 'kestrelbay:lumora-chat:active-conversation';

export function readActiveConversation(): string | null {
  try {
    return sessionStorage.getItem(nameInProfile(LUMORA_ACTIVE_CONVERSATION_KEY)) || null;
  } catch {
    // Without storage a reload begins a new conversation; the old one stays in the assistant's list.
    return null;
  }
}

export function keepActiveConversation(id: string | null): void {
  try {
    if (id) sessionStorage.setItem(nameInProfile(LUMORA_ACTIVE_CONVERSATION_KEY), id);
    else sessionStorage.removeItem(nameInProfile(LUMORA_ACTIVE_CONVERSATION_KEY));
  } catch {
    // See readActiveConversation.
  }
}
