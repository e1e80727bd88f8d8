/*
 * Turns the counts and errors of an import into the sentences that the user reads. For chats, the
 * results of the steps are first summed into one set of counts, which then gets a headline,
 * details and a list of problems. What was left out takes its wording from one table, which also
 * directs the adding up. An import without results gets a shorter outcome, shared with the other
 * kinds of import.
 */
import { countOf } from '#lib/words/count-of.js';
import type { WorkState } from '#lib/work/work-list.js';
import type { ChatGptImport, ClaudeImport, OpenAiImport } from '#shared/imports/chat-imports.js';
import type { LeftOut, LeftOutKind } from '#shared/imports/left-out.js';

/** What came of an import, in words. */
export type Outcome = {
  headline: string;
  details: string[];
  /** What could not be taken, and why. */
  problems: string[];
  /** Nothing at all was taken. */
  hasFailed: boolean;
};

/**
 * The fields that belong to single services are optional, so one type covers the answers of them
 * all.
 */
export type ChatAnswer = ChatGptImport &
  Partial<Pick<ClaudeImport, 'projects' | 'documents'> & Pick<OpenAiImport, 'imagesCopied' | 'cancelled'>>;

export type ChatCounts = Partial<
  Record<
    'imported' | 'skippedDuplicates' | 'conversations' | 'projects' | 'documents' | 'imagesCopied',
    number
  >
> & { leftOut?: LeftOut };

/** `service` is the one that the chats come from. */
export function describeChatWork(work: WorkState<ChatAnswer>, service: string): Outcome {
  const { results, failures, isStopping } = work;
  // A count that an answer lacks adds 0, so steps with different fields can be summed together.
  const total = (name: Exclude<keyof ChatCounts, 'leftOut'>) =>
    results.reduce((sum, answer) => sum + (answer[name] ?? 0), 0);
  // Failed steps carry the name of their file; errors from within a finished step are passed on as
  // they are.
  const problems = [
    ...failures.map(({ name, reason }) => `${name}: ${reason}`),
    ...results.flatMap(({ errors }) => errors),
  ];
  // No result means that no step was finished, which is not the same as finished steps that found
  // nothing; those go on to describeChats.
  if (results.length === 0) return describeNothing(problems, isStopping);
  return describeChats(
    {
      imported: total('imported'),
      skippedDuplicates: total('skippedDuplicates'),
      conversations: total('conversations'),
      projects: total('projects'),
      documents: total('documents'),
      imagesCopied: total('imagesCopied'),
      leftOut: addUp(results.map(({ leftOut }) => leftOut ?? {})),
    },
    problems,
    { service, isStopped: isStopping },
  );
}

export function describeChats(
  counts: ChatCounts,
  problems: string[],
  { service, isStopped }: { service: string; isStopped: boolean },
): Outcome {
  const { imported = 0, skippedDuplicates = 0, conversations = 0 } = counts;
  const { projects = 0, documents = 0, imagesCopied = 0, leftOut = {} } = counts;
  // Some of them may have been deleted since.
  const known = `${countOf(skippedDuplicates, 'message is', 'messages are')} known from an earlier import.`;
  // All that the file holds: how many of them have gone on since the last import, nobody has counted.
  const isAllNew = conversations > 0 && skippedDuplicates === 0;
  // The number of conversations is told just when no message was known: 4 conversations without
  // duplicates give " from 4 conversations", but 3634 with one duplicate give nothing.
  const place = isAllNew ? ` from ${countOf(conversations, 'conversation')}` : '';
  // Documents count as news even when no message came; projects and pictures alone do not.
  const isNothingNew = imported === 0 && documents === 0;
  // Known messages show that the file was an export, and a stopped import may not have got far
  // enough to find any. Without either, finding nothing is told as a failure.
  if (isNothingNew && skippedDuplicates === 0 && !isStopped) {
    const hint = 'Is it the export itself? Some downloads have a file of their own for each kind of data.';
    return { headline: 'No conversations were found', details: [hint], problems, hasFailed: true };
  }
  return {
    headline: isNothingNew ? 'Nothing new' : `${countOf(imported, 'new message')}${place}`,
    details: [
      isStopped && 'Stopped. What was read until then stays; the same file goes on from there.',
      skippedDuplicates > 0 && known,
      documents > 0 && `${countOf(documents, 'document')} from ${countOf(projects, 'project')}.`,
      imagesCopied > 0 && `${countOf(imagesCopied, 'picture')}.`,
      ...describeLeftOut(leftOut, service),
    ].filter((line) => line !== false),
    problems,
    hasFailed: false,
  };
}

/**
 * The order here is the order of the sentences. A kind without a row would be neither told nor
 * added up, as both functions below go by this table.
 */
const LEFT_OUT: { kind: LeftOutKind; noun: string; nouns?: string; fate: string; rest: string }[] = [
  {
    kind: 'files',
    noun: 'attached file',
    fate: 'did not come along',
    rest: 'Add what you need under Documents.',
  },
  {
    kind: 'shortened',
    noun: 'long attached text',
    fate: 'came with the beginning only',
    rest: 'Add what you need whole under Documents.',
  },
  {
    kind: 'pictures',
    noun: 'picture',
    fate: 'did not come along',
    rest: 'Look in the original.',
  },
  { kind: 'recordings', noun: 'recording', fate: 'did not come along', rest: 'What was said did.' },
  {
    kind: 'remembered',
    noun: 'part of what {service} remembered of you',
    nouns: 'parts of what {service} remembered of you',
    fate: 'did not come along',
    rest: 'Look in the original.',
  },
];

/**
 * Makes one sentence pair for each kind with a count above zero; a kind that is absent is treated
 * like zero.
 */
export function describeLeftOut(leftOut: LeftOut = {}, service = ''): string[] {
  return LEFT_OUT.flatMap(({ kind, noun, nouns, fate, rest }) => {
    const { count: number = 0, example } = leftOut[kind] ?? {};
    if (number === 0) return [];
    // One file reads "…: “a.pdf”", while four read "…, such as “a.pdf”", since the example is then
    // just one of them.
    const nameOne = example ? `${number === 1 ? ':' : ', such as'} “${example}”` : '';
    // The placeholder is filled after countOf has chosen singular or plural, so it works in both
    // forms.
    const what = countOf(number, noun, nouns).replace('{service}', service);
    return `${what} ${fate}${nameOne}. ${rest}`;
  });
}

/**
 * Merges by kind: 2 files with the example “a.pdf” and 3 without one become 5 files with “a.pdf”.
 */
export function addUp(parts: readonly LeftOut[]): LeftOut {
  const sum: LeftOut = {};
  for (const { kind } of LEFT_OUT) {
    const found = parts.flatMap((part) => part[kind] ?? []);
    // Kinds that no part mentions stay absent from the sum instead of appearing with a count of 0.
    if (found.length === 0) continue;
    // The first example that is not empty stands for the whole sum.
    const example = found.find((each) => each.example)?.example;
    sum[kind] = { count: found.reduce((total, each) => total + each.count, 0), ...(example && { example }) };
  }
  return sum;
}

/**
 * Problems make this a failure even after a stop. A stop without problems has a headline of its
 * own and does not count as failed.
 */
export function describeNothing(problems: string[], isStopped: boolean): Outcome {
  const isFailure = problems.length > 0;
  return {
    headline: isStopped && !isFailure ? 'Stopped before anything was read' : 'Nothing was imported',
    details: [],
    problems,
    hasFailed: isFailure,
  };
}
