/*
 * Shows the attached image above the text field with a button to remove it. The words beside it
 * depend on the current Lumora model: a local one gets a highlighted note that only the text in
 * the image is read. Removing sets the shared draft's attachment to null; the strip keeps nothing
 * itself.
 */
import { X } from 'lucide-react';
import { useAnswer } from '#lib/server/use-answer.js';
import { currentLumoraModel, isLocalModel } from '#lib/settings/lumora-model.js';
import { IconButton } from '#lib/ui/button.js';
import { classNames } from '#lib/ui/class-names.js';
import type { ModelInfo } from '#shared/models/model-info.js';
import { attach, type ChatAttachment } from '../conversation/draft.js';

export function AttachmentStrip({ attachment }: { attachment: ChatAttachment }) {
  const { data: info } = useAnswer<ModelInfo>('/api/model-info');
  // Until the model info has arrived, the model does not count as local, so the neutral text is
  // shown first and may change.
  const isLocal = info !== null && isLocalModel(currentLumoraModel(info));
  return (
    <div className="flex items-center gap-2 border-line border-b px-2 py-1.5 text-xs">
      <img src={attachment.dataUrl} alt="Attached" className="size-10 shrink-0 rounded-sm object-cover" />
      <p className={classNames('min-w-0 flex-1', isLocal ? 'text-sun' : 'text-ink-soft')}>
        {isLocal
          ? "Local model: reads text from images via on-device OCR — it won't see the picture itself."
          : 'Image attached — sends with next message'}
      </p>
      <IconButton label="Remove attached image" size="small" onClick={() => attach(null)}>
        <X />
      </IconButton>
    </div>
  );
}
