import { Brain } from 'lucide-react';
import { noteMissingPictures, readableLinks } from '#lib/words/readable-memory.js';
import { LocalAnswer } from '../../canvas/nodes/chat/response/local-answer.js';
import { ThoughtProcessBlock } from '../../canvas/nodes/chat/response/thought-process-block.js';
import { stripSpeakerPrefix } from '../../canvas/nodes/kit/answer/strip-speaker-prefix.js';
import { TypewriterText } from '../../canvas/nodes/kit/answer/typewriter-text.js';
import { useTypewriterEnabled } from '../../canvas/nodes/kit/answer/use-typewriter-enabled.js';
import type { AnswerMessage } from '../../canvas/transcripts/linear-messages.js';

type AnswerTextProps = {
  content: string;
  message: AnswerMessage;
  /** Of the pictures that stand beside it, as in "40x30". */
  shownSizes: string[];
};

/** What a model said, with its thoughts folded away. */
export function AnswerText({ content, message, shownSizes }: AnswerTextProps) {
  const { provider, segments, streamStatus, timestamp } = message;
  // Imported answers may have no time, and would pass for new.
  const enabled = useTypewriterEnabled() && Boolean(timestamp);
  // Its pieces hold only the beginning until it is complete.
  if (provider === 'local') return <LocalAnswer data={{ content, streamStatus }} />;
  const pieces = segments.length > 0 ? segments : [{ type: 'assistantText', content }];
  return pieces.map(({ type, content }, index) =>
    type === 'thought' ? (
      // biome-ignore lint/suspicious/noArrayIndexKey: pieces are only added at the end
      <ThoughtProcessBlock key={index} icon={Brain} content={content} />
    ) : (
      // biome-ignore lint/suspicious/noArrayIndexKey: pieces are only added at the end
      <TypewriterText key={index} text={toReadable(content, shownSizes)} {...{ enabled, timestamp }} />
    ),
  );
}

function toReadable(content: string, shownSizes: string[]): string {
  return readableLinks(noteMissingPictures(stripSpeakerPrefix(content), shownSizes));
}
