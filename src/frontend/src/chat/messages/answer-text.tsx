import { Brain } from 'lucide-react';
import { noteMissingPictures, readableLinks } from '#lib/words/readable-memory.js';
import { LocalAnswer } from '../../canvas/nodes/chat/response/local-answer.js';
import { ThoughtProcessBlock } from '../../canvas/nodes/chat/response/thought-process-block.js';
import { GrowingText } from '../../canvas/nodes/kit/answer/growing-text.js';
import { stripSpeakerPrefix } from '../../canvas/nodes/kit/answer/strip-speaker-prefix.js';
import type { AnswerMessage, LinearMessage } from '../../canvas/transcripts/linear-messages.js';

type AnswerTextProps = {
  content: string;
  message: LinearMessage & AnswerMessage;
  /** Of the pictures that stand beside it, as in "40x30". */
  shownSizes: string[];
};

/** What a model said, with its thoughts folded away. */
export function AnswerText({ content, message, shownSizes }: AnswerTextProps) {
  const { id, provider, segments, streamStatus } = message;
  if (provider === 'local') return <LocalAnswer nodeId={id} data={{ content, streamStatus }} />;
  const pieces = segments.length > 0 ? segments : [{ type: 'assistantText', content }];
  return pieces.map((segment, index) =>
    segment.type === 'thought' ? (
      // biome-ignore lint/suspicious/noArrayIndexKey: pieces are only added at the end
      <ThoughtProcessBlock key={index} icon={Brain} content={segment.content} />
    ) : (
      <GrowingText
        // biome-ignore lint/suspicious/noArrayIndexKey: pieces are only added at the end
        key={index}
        nodeId={id}
        segment={segment}
        read={(text) => toReadable(text, shownSizes)}
      />
    ),
  );
}

function toReadable(content: string, shownSizes: string[]): string {
  return readableLinks(noteMissingPictures(stripSpeakerPrefix(content), shownSizes));
}
