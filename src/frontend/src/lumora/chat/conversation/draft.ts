import { create } from 'zustand';
import { readAsDataUrl } from '#lib/files/read-as-data-url.js';
import { isReadablePicture, NO_PICTURE } from '#lib/files/readable-picture.js';
import { type BegunForm, keepForm, readBegunForm, useBegunForm } from '#lib/forms/begun-forms.js';
import { explainFailure } from '#lib/server/explain-failure.js';
import { reloadAnswers } from '#lib/server/use-answer.js';
import { getDesktopBridge } from '#lib/window/desktop-bridge.js';
import { textOf } from '#shared/values/unknown-values.js';
import { showFailure, startNewConversation, useConversation } from './lumora-conversation.js';
import { sendMessage } from './send-message.js';

export type ChatAttachment = { dataUrl: string; mimeType: string };

type Draft = { text: string; attachment: ChatAttachment | null };

const FORM = 'message-to-lumora';

const useAttachment = create<Pick<Draft, 'attachment'>>(() => ({ attachment: null }));

/** What the user is about to send. It stays while the panel is closed, and the text also when the window has gone. */
export function useDraft(): Draft {
  return { text: readText(useBegunForm(FORM)), ...useAttachment() };
}

/** Under an emptied field, what was laid aside for it comes to light again. */
export function setDraftText(text: string): void {
  const aside = textOf(readBegunForm(FORM)?.changes.aside);
  if (text) keepDraft({ text, ...(aside && { aside }) });
  else keepDraft(aside ? { text: aside } : {});
}

/** For screens that have something for the assistant. What the user is writing there waits until that is sent. */
export function beginDraft(text: string): void {
  const written = readText(readBegunForm(FORM));
  if (!written.trim()) setDraftText(text);
  else if (written !== text) keepDraft({ text, aside: written });
}

function keepDraft(changes: { text?: string; aside?: string }): void {
  keepForm(FORM, { changes, since: changes.text ? { text: '' } : {} });
}

function readText(begun?: BegunForm): string {
  return textOf(begun?.changes.text);
}

export const MESSAGE_FIELD_ID = 'message-to-lumora';

/** Whoever has pressed a button goes on writing. The button may be gone by then, and the keyboard with it. */
export function focusMessageField(): void {
  const field = document.getElementById(MESSAGE_FIELD_ID);
  field?.focus();
  // While nobody can answer, the field is switched off.
  if (document.activeElement !== field) field?.closest<HTMLElement>('[role="dialog"]')?.focus();
}

export async function sendDraft(): Promise<void> {
  const text = readText(readBegunForm(FORM));
  const { attachment } = useAttachment.getState();
  if (!text.trim() || useConversation.getState().isStreaming) return;
  setDraftText('');
  const laidAside = readText(readBegunForm(FORM));
  useAttachment.setState({ attachment: null });
  focusMessageField();
  const isAnswered = await sendMessage(text.trim(), attachment);
  const isWriting = readText(readBegunForm(FORM)) !== laidAside;
  if (isAnswered || isWriting || useAttachment.getState().attachment) return;
  // Nobody has to write it again to try again.
  beginDraft(text);
  useAttachment.setState({ attachment });
}

/** What was written and not sent is the first message of the new conversation. */
export function startAnew(): void {
  startNewConversation();
  useAttachment.setState({ attachment: null });
  focusMessageField();
}

export function attach(attachment: ChatAttachment | null): void {
  useAttachment.setState({ attachment });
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
    if (!(await isReadablePicture(file))) throw new Error(NO_PICTURE);
    const dataUrl = await readAsDataUrl(file);
    if (dataUrl) attach({ dataUrl, mimeType: file.type });
  } catch (error) {
    showFailure(explainFailure(error, 'The image could not be read'));
  }
}

/** In a browser's tab nothing can take a picture of the page. */
export function canCaptureView(): boolean {
  return Boolean(getDesktopBridge()?.captureRendererScreenshot);
}

/** Takes a picture of the screen that lies under the panel. */
export async function attachScreenshot(): Promise<void> {
  try {
    const dataUrl = await getDesktopBridge()?.captureRendererScreenshot?.();
    if (!dataUrl) {
      showFailure('Screenshot capture not available in this build.');
      return;
    }
    attach({ dataUrl, mimeType: /^data:([^;,]+);base64,/.exec(dataUrl)?.[1] ?? 'image/png' });
  } catch (error) {
    showFailure(explainFailure(error, 'Screenshot capture failed'));
  }
}
