import { create } from 'zustand';
import { getDesktopBridge } from '../../../lib/desktop-bridge.js';
import { explainFailure } from '../../../lib/explain-failure.js';
import { reloadAnswers } from '../../../lib/use-answer.js';
import { showFailure, startNewConversation, useConversation } from './lumora-conversation.js';
import { sendMessage } from './send-message.js';

export type ChatAttachment = { dataUrl: string; mimeType: string };

type Draft = { text: string; attachment: ChatAttachment | null };

const EMPTY: Draft = { text: '', attachment: null };

/** What the user is about to send. It stays while the panel is closed. */
export const useDraft = create<Draft>(() => EMPTY);

export function setDraftText(text: string): void {
  useDraft.setState({ text });
}

export const MESSAGE_FIELD_ID = 'message-to-lumora';

/** Whoever has pressed a button goes on writing. The button may be gone by then, and the keyboard with it. */
export function focusMessageField(): void {
  document.getElementById(MESSAGE_FIELD_ID)?.focus();
}

export async function sendDraft(): Promise<void> {
  const draft = useDraft.getState();
  const { text, attachment } = draft;
  if (!text.trim() || useConversation.getState().isStreaming) return;
  useDraft.setState(EMPTY);
  focusMessageField();
  const isAnswered = await sendMessage(text.trim(), attachment);
  const next = useDraft.getState();
  // Nobody has to write it again to try again.
  if (!isAnswered && !next.text && !next.attachment) useDraft.setState(draft);
}

export function startAnew(): void {
  startNewConversation();
  useDraft.setState(EMPTY);
  focusMessageField();
}

export function attach(attachment: ChatAttachment | null): void {
  useDraft.setState({ attachment });
  focusMessageField();
  // Whether the picture will be seen or only read depends on the model, of which the list may be old.
  if (attachment) void reloadAnswers('/api/local-models/list');
}

export async function attachFile(file: File): Promise<void> {
  if (!file.type.startsWith('image/')) {
    showFailure('Only image files can be attached in Phase 1.');
    return;
  }
  try {
    const dataUrl = await readAsDataUrl(file);
    if (dataUrl) attach({ dataUrl, mimeType: file.type });
  } catch (error) {
    showFailure(explainFailure(error, 'The image could not be read'));
  }
}

/** Takes a picture of the screen that lies under the panel. */
export async function attachScreenshot(): Promise<void> {
  try {
    const dataUrl = await getDesktopBridge()?.captureRendererScreenshot();
    if (!dataUrl) {
      showFailure('Screenshot capture not available in this build.');
      return;
    }
    attach({ dataUrl, mimeType: /^data:([^;,]+);base64,/.exec(dataUrl)?.[1] ?? 'image/png' });
  } catch (error) {
    showFailure(explainFailure(error, 'Screenshot capture failed'));
  }
}

function readAsDataUrl(file: File): Promise<string> {
  return new Promise((resolve, reject) => {
    const reader = new FileReader();
    reader.onload = () => resolve(String(reader.result));
    reader.onerror = () => reject(reader.error);
    reader.readAsDataURL(file);
  });
}
