import { Eye, ScanText } from 'lucide-react';
import type { ReactNode } from 'react';
import type { OverlayReply } from '../conversation/overlay-message.js';

const LOW_CONFIDENCE = 60;

/** How much a local model got of the user's picture: what it only read, it may have got wrong. */
export function ImageNotes({ vision, ocr }: Pick<OverlayReply, 'vision' | 'ocr'>) {
  return (
    <>
      {vision?.engine === 'sidecar' && vision.seeing && (
        <ImageNote icon={<Eye />}>
          Viewed your image with an on-device vision model — it saw the picture itself, not just the text.
        </ImageNote>
      )}
      {ocr?.used && <ImageNote icon={<ScanText />}>{describeReading(ocr.confidence ?? 0)}</ImageNote>}
      {ocr && !ocr.used && ocr.reason === 'no-text' && (
        <ImageNote icon={<ScanText />}>
          On-device OCR found no readable text in your image — local models can't see the picture itself.
        </ImageNote>
      )}
    </>
  );
}

function ImageNote({ icon, children }: { icon: ReactNode; children: ReactNode }) {
  return (
    <p className="flex gap-1.5 text-ink-faint text-xs [&_svg]:mt-px [&_svg]:size-3.5 [&_svg]:shrink-0">
      {icon}
      <span>{children}</span>
    </p>
  );
}

function describeReading(confidence: number): string {
  const isKnown = confidence > 0;
  const measure = isKnown ? ` (~${confidence}% confidence)` : '';
  const warning = isKnown && confidence < LOW_CONFIDENCE ? ' Low confidence — may contain errors.' : '';
  return `Read text from your image via on-device OCR${measure} — the model read the recognized text, it didn't see the image itself.${warning}`;
}
