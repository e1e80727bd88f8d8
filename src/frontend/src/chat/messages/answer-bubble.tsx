/*
 * An answer is drawn as an article: a header with speaker, time and copy button, then attached
 * files, the text, roundtable answers and finally notices about how the stream ended. The spoken
 * content comes from `message`, while notice, error, stream state and model are read from the data
 * of `node`, so both must describe the same answer.
 */
import type { CSSProperties } from 'react';
import { copyMarkdown } from '#lib/markdown/copy-markdown.js';
import type { CanvasNode } from '#shared/graph/graph-records.js';
import type { RoundtableResult } from '#shared/graph/roundtable-run.js';
import { textOf } from '#shared/values/unknown-values.js';
import { CopyButton } from '../../canvas/nodes/kit/copy-button.js';
import { NodeTime } from '../../canvas/nodes/kit/node-time.js';
import { PROVIDER_LOOK } from '../../canvas/nodes/kit/provider-look.js';
import type { AnswerMessage, LinearMessage } from '../../canvas/transcripts/linear-messages.js';
import { nameSpeaker } from '../name-speaker.js';
import { AnswerText } from './answer-text.js';
import { AttachedFile, sizesOf } from './attached-file.js';
import { RoundtableAnswers } from './roundtable-answers.js';

type AnswerBubbleProps = {
  message: LinearMessage & AnswerMessage;
  node: CanvasNode;
  /** The same model goes on, so it need not be named again. */
  isContinued: boolean;
  /** Where there is something to copy. */
  readAnswer?: (id: string) => string;
  /** The pictures that came with it. */
  files: CanvasNode[];
};

/**
 * The copy button sits in the header, so `readAnswer` has no effect on a continued piece. With no
 * files the padded row is empty and hidden, and leaves no gap. The sizes of the files go to the
 * text, so that a marker for a picture already shown above is not reported as missing.
 */
export function AnswerBubble({ message, node, isContinued, readAnswer, files }: AnswerBubbleProps) {
  // An answer without a provider takes the look of `lumora`, which also decides its label and the
  // name in the header.
  const provider = message.provider ?? 'lumora';
  const { label, icon: Icon, accent } = PROVIDER_LOOK[provider];
  // `isWhole` suppresses "Stopped here." on a canceled stream; an error text is shown only while
  // the status is `error`.
  const { notice, error, streamStatus, isWhole, model } = node.data;
  return (
    <article aria-label={label} style={{ '--node-hue': accent } as CSSProperties}>
      {!isContinued && (
        <header className="mb-1 flex items-center gap-2 text-ink-faint text-xs">
          <Icon aria-hidden color={accent} className="size-4" />
          <span className="font-medium text-ink-soft">{nameSpeaker(provider, textOf(model))}</span>
          {message.timestamp && <NodeTime timestamp={message.timestamp} />}
          {readAnswer && (
            <CopyButton label="Copy answer" text={async () => readAnswer(message.id)} copy={copyMarkdown} />
          )}
        </header>
      )}
      <div className="flex flex-col items-start gap-1.5 pb-1.5 pl-6 empty:hidden">
        {files.map((file) => (
          <AttachedFile key={file.id} file={file} />
        ))}
      </div>
      <div className="pl-6">
        <AnswerText content={message.content} message={message} shownSizes={sizesOf(files)} />
        {message.roundtableResults && (
          // Whoever stores a roundtable stores its answers in this form.
          <RoundtableAnswers results={message.roundtableResults as RoundtableResult[]} />
        )}
        {textOf(notice) && <p className="my-1 whitespace-pre-wrap text-sm text-sun">{textOf(notice)}</p>}
        {streamStatus === 'error' && textOf(error) && (
          <p role="alert" className="my-1 break-words text-bad text-sm">
            {textOf(error)}
          </p>
        )}
        {streamStatus === 'canceled' && !isWhole && <p className="text-ink-faint text-sm">Stopped here.</p>}
      </div>
    </article>
  );
}
