import { Brain } from 'lucide-react';
import { noteMissingPictures, readableLinks } from '#lib/words/readable-memory.js';
import { LocalAnswer } from '../../canvas/nodes/chat/response/local-answer.js';
import { ThoughtProcessBlock } from '../../canvas/nodes/chat/response/thought-process-block.js';
import { stripSpeakerPrefix } from '../../canvas/nodes/kit/answer/strip-speaker-prefix.js';
import { TypewriterText } from '../../canvas/nodes/kit/answer/typewriter-text.js';
import { useTypewriterEnabled } from '../../canvas/nodes/kit/answer/use-typewriter-enabled.js';
import type { ChatSegment } from '../../canvas/nodes/kit/node-data.js';
import type { AnswerMessage } from '../../canvas/transcripts/linear-messages.js';

type AnswerTextProps = {
  content: string;
  message: AnswerMessage;
  /** Of the pictures that stand beside it, as in "40x30". */
  shownSizes: string[];
};

/** What a model said, with its thoughts folded away. */
export function AnswerText({ content, message, shownSizes }: AnswerTextProps) {
  const { provider, segments, streamStatus } = message;
  const isTypingWanted = useTypewriterEnabled();
  if (provider === 'local') return <LocalAnswer data={{ content, streamStatus }} />;
  const pieces: ChatSegment[] = segments.length > 0 ? segments : [{ type: 'assistantText', content }];
  return pieces.map(({ type, content, isGrowing = false }, index) =>
    type === 'thought' ? (
      // biome-ignore lint/suspicious/noArrayIndexKey: pieces are only added at the end
      <ThoughtProcessBlock key={index} icon={Brain} content={content} />
    ) : (
      <TypewriterText
        // biome-ignore lint/suspicious/noArrayIndexKey: pieces are only added at the end
        key={index}
        text={toReadable(content, shownSizes)}
        enabled={isTypingWanted && isGrowing}
      />
    ),
  );
}

function toReadable(content: string, shownSizes: string[]): string {
  return readableLinks(noteMissingPictures(stripSpeakerPrefix(content), shownSizes));
}
