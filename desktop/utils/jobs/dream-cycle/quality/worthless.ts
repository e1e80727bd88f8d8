import { segmentWords } from '#base/text/segment-words.js';
import { REVIEWED_TAG } from '#desktop/memory/restore-archived.js';
import { isImportedTalk } from '#store/imports/imported.js';
import { ARCHIVED_TAG, type MemoryEntry, type StoredEntry } from '#store/records/memory-entry.js';

export const LOW_QUALITY_TAG = 'dream:reviewed:low';

type JudgedEntry = Pick<MemoryEntry, 'content' | 'tags' | 'type'>;
type Worthlessness = 'empty' | 'too_short' | 'object_artifact' | 'single_word';

/** The memories whose quality is looked at. Everything else was made by the application itself. */
const EMBEDDABLE_TYPES = new Set([
  'memo',
  'chat',
  'conversation',
  'claude_conversation',
  'notebook_page',
  'imported_document',
]);
const JUDGED_TAGS = [ARCHIVED_TAG, REVIEWED_TAG, LOW_QUALITY_TAG];

/** What stands for a value that a program could not write out. */
const ARTIFACT = '[object Object]';
const MIN_LENGTH = 30;
const MIN_LENGTH_OF_ONE_WORD = 50;
/** So many words are a statement, also in scripts that need few characters, and often no blanks. */
const MIN_WORDS = 3;
const DENSE_SCRIPT =
  /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Hangul}\p{Script=Thai}\p{Script=Lao}\p{Script=Khmer}\p{Script=Myanmar}]/u;

export function isCurated(entry: MemoryEntry): boolean {
  return EMBEDDABLE_TYPES.has(entry.type.toLowerCase()) || isImportedTalk(entry);
}

/** Whether an earlier night has decided on the memory. */
export function isJudged({ tags = [] }: StoredEntry): boolean {
  return JUDGED_TAGS.some((tag) => tags.includes(tag));
}

/** Why a memory holds nothing that lasts, as far as that can be seen without understanding it. */
export function shouldArchiveHeuristic(entry: JudgedEntry): Worthlessness | undefined {
  const text = entry.content.trim();
  if (text === '') return 'empty';
  if (text.length < MIN_LENGTH && !isShortFact(entry)) return 'too_short';
  if (isArtifact(entry)) return 'object_artifact';
  const isOneWord = text.length < MIN_LENGTH_OF_ONE_WORD && !/\s/.test(text);
  return isOneWord && !isShortFact(entry) ? 'single_word' : undefined;
}

/** Whoever programs talks about "[object Object]" too: only where little else is said, nothing is lost. */
function isArtifact({ content, ...entry }: JudgedEntry): boolean {
  if (!content.includes(ARTIFACT)) return false;
  const rest = content.replaceAll(ARTIFACT, '').trim();
  return rest.length < MIN_LENGTH && !isShortFact({ ...entry, content: rest });
}

/** "Weight 74.6" is worth more than most long texts. */
function isShortFact(entry: JudgedEntry): boolean {
  const text = entry.content;
  if (/\p{Nd}/u.test(text)) return true;
  // What is said here is stored with its answer as well. Of an import, "My sister is Anna" is all there is.
  if (!DENSE_SCRIPT.test(text) && !isImportedTalk(entry)) return false;
  return [...segmentWords(text)].filter(({ isWordLike }) => isWordLike).length >= MIN_WORDS;
}
