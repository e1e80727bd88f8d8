import { ApiError, sendJson } from '#lib/server/api.js';
import type { CanvasNode } from '#shared/graph/graph-records.js';
import { nameAuthor, readAuthor } from '#shared/graph/message-author.js';
import { restoreCode } from '#shared/graph/moved-code.js';
import type { MemoAnswer, MemoRequestBody } from '#shared/memory/memos.js';
import { cutTextStart } from '#shared/texts/cut-text.js';
import { textOf } from '#shared/values/unknown-values.js';

/** What the models that write memos can take: 80,000 tokens. */
const LONGEST_TRANSCRIPT = 320_000;

const TRIMMED_NOTICE =
  '[Earlier turns omitted — transcript trimmed to fit memo-model context. Use memory-search if you need older details.]';

const USUAL_LENGTH = '1000-1800 words. Err on the side of more detail.';
/** Models on this machine write no more at once, and a memo that breaks off is of no use. */
const LOCAL_LENGTH = '400-500 words.';

const writeInstructions = (
  length: string,
) => `You are writing a detailed memo that will replace a long conversation in an LLM context window. The next-turn assistant will read this memo INSTEAD of the original transcript and must be able to continue the conversation accurately from it.

Length: ${length}

PRESERVE VERBATIM (do not paraphrase):
- All tool names, function names, file paths, IDs (e.g. "list-ingested-documents", "WhenTheDeadAreIndexed.md", "tool_xyz_123").
- Specific numbers, counts, thresholds, dates, version strings.
- Direct quotes the user emphasized or the AI committed to.
- Code snippets and config keys — keep them as-is, don't describe them.

STRUCTURE (use these section headings):
## Summary
One paragraph: what this conversation has been about.

## Key Facts & Decisions
Bullet list. Include each named decision, fix, or finding with its specifics.

## Recent Exchanges (last few turns)
Be more granular here than the older turns — these are the live thread.

## Open Threads
Bullet list of unresolved questions, pending follow-ups, things the user said they'd return to.

## Artifacts & State Changes
Bullet list of files created/modified, version bumps, configs changed, with paths or versions.

Do not add commentary or meta-observations. The memo replaces the transcript verbatim — write it as a self-contained record the next assistant can rely on.`;

/** Has a model condense a part of a conversation, which comes in its order; where it `staysHere`, one on this machine. */
export async function requestMemo(
  nodes: CanvasNode[],
  { staysHere }: { staysHere: boolean },
): Promise<string> {
  const content = `Condense this conversation into a memo:\n\n${buildTranscript(nodes)}`;
  const { memo, truncated } = await sendJson<MemoAnswer>('POST', '/api/memo/generate', {
    messages: [
      { role: 'system', content: writeInstructions(staysHere ? LOCAL_LENGTH : USUAL_LENGTH) },
      { role: 'user', content },
    ],
    skipKeystones: true,
    feature: 'auto-memo',
    ...(staysHere && { targetGenus: 'local' }),
  } satisfies MemoRequestBody).catch((error) => {
    throw error instanceof ApiError ? new Error(`HTTP ${error.status} — ${error.message}`) : error;
  });
  const text = textOf(memo).trim();
  if (!text) throw new Error('memo route returned empty content');
  // At its end it tells of what was said last.
  if (truncated) throw new Error('the memo became too long and broke off');
  return text;
}

function buildTranscript(nodes: CanvasNode[]): string {
  const turns = nodes.flatMap((node) => {
    const { type = '', data } = node;
    const text = textOf(data.userMessage) || restoreCode(textOf(data.content), data);
    return text
      ? [`${type.endsWith('Input') ? (nameAuthor(readAuthor(node)) ?? 'User') : 'Assistant'}: ${text}`]
      : [];
  });
  return trimTranscript(turns.join('\n\n'));
}

/** Without the oldest part of what would be too long. */
export function trimTranscript(transcript: string): string {
  if (transcript.length <= LONGEST_TRANSCRIPT) return transcript;
  return `${TRIMMED_NOTICE}\n\n${cutTextStart(transcript, LONGEST_TRANSCRIPT)}`;
}
