import { Camera, ImagePlus, SendHorizontal, Square } from 'lucide-react';
import { type ClipboardEvent, type KeyboardEvent, type MouseEvent, useRef } from 'react';
import { IconButton } from '#lib/ui/button.js';
import {
  attachFile,
  attachScreenshot,
  canCaptureView,
  focusMessageField,
  MESSAGE_FIELD_ID,
  sendDraft,
  setDraftText,
  useDraft,
} from '../conversation/draft.js';
import { stopReply, useConversation } from '../conversation/lumora-conversation.js';
import { LumoraModelPicker } from '../lumora-model-picker.js';
import { AttachmentStrip } from './attachment-strip.js';
import { NoKeyBanner } from './no-key-banner.js';

/** Where the user writes to the assistant, with a picture if they like. */
export function Composer({ isAwake }: { isAwake: boolean }) {
  const { text, attachment } = useDraft();
  const isStreaming = useConversation((conversation) => conversation.isStreaming);
  const fileInput = useRef<HTMLInputElement>(null);
  const canAttach = isAwake && !isStreaming;

  return (
    <div className="shrink-0 border-line border-t">
      {attachment && <AttachmentStrip attachment={attachment} />}
      {!isAwake && <NoKeyBanner />}
      <div className="m-2 rounded-lg border border-line-strong bg-ground focus-within:border-ink-faint">
        <textarea
          id={MESSAGE_FIELD_ID}
          rows={1}
          value={text}
          disabled={!isAwake}
          aria-label="Message to Lumora"
          placeholder={isAwake ? 'Ask Lumora...' : 'Add an API key in Settings to wake Lumora…'}
          onChange={({ target }) => setDraftText(target.value)}
          onKeyDown={sendByEnter}
          onPaste={takeImage}
          className="field-sizing-content block max-h-[120px] min-h-9 w-full resize-none bg-transparent px-3 pt-2 pb-1 outline-none placeholder:text-ink-faint disabled:opacity-50"
        />
        <div className="flex items-center gap-1 p-1.5">
          {canCaptureView() && (
            <IconButton
              label="Capture current view as screenshot"
              size="small"
              disabled={!canAttach}
              onClick={() => void attachScreenshot()}
            >
              <Camera />
            </IconButton>
          )}
          <IconButton
            label="Attach image from file"
            size="small"
            disabled={!canAttach}
            onClick={() => fileInput.current?.click()}
          >
            <ImagePlus />
          </IconButton>
          <input
            ref={fileInput}
            type="file"
            accept="image/*"
            hidden
            onChange={({ target }) => {
              const file = target.files?.[0];
              // So that the same file can be chosen again.
              target.value = '';
              if (file) void attachFile(file);
            }}
          />
          <div className="ml-auto flex min-w-0 items-center gap-1.5">
            <LumoraModelPicker />
            {isStreaming ? (
              <IconButton label="Stop streaming" look="secondary" size="small" onClick={stopByClick}>
                <Square className="fill-current" />
              </IconButton>
            ) : (
              <IconButton
                label="Send (Enter)"
                look="primary"
                size="small"
                disabled={!isAwake || !text.trim()}
                onClick={sendDraft}
              >
                <SendHorizontal />
              </IconButton>
            )}
          </div>
        </div>
      </div>
    </div>
  );
}

function sendByEnter(event: KeyboardEvent): void {
  if (event.key !== 'Enter' || event.shiftKey) return;
  event.preventDefault();
  sendDraft();
}

function stopByClick({ detail }: MouseEvent): void {
  // The second half of a double click on "Send", which was in this place.
  if (detail > 1) return;
  stopReply();
  focusMessageField();
}

function takeImage(event: ClipboardEvent): void {
  const image = [...event.clipboardData.items].find(
    ({ kind, type }) => kind === 'file' && type.startsWith('image/'),
  );
  const file = image?.getAsFile();
  if (!file) return;
  event.preventDefault();
  void attachFile(file);
}
