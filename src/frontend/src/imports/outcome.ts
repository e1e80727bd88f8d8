import type { WorkState } from '#lib/work/work-list.js';
import type { ChatGptImport, ClaudeImport, OpenAiImport } from '#shared/imports/chat-imports.js';

/** What came of an import, in words. */
export type Outcome = {
  headline: string;
  details: string[];
  /** What could not be taken, and why. */
  problems: string[];
  /** Nothing at all was taken. */
  hasFailed: boolean;
};

export type ChatAnswer = ChatGptImport &
  Partial<Pick<ClaudeImport, 'projects' | 'documents'> & Pick<OpenAiImport, 'imagesCopied' | 'cancelled'>>;

export type ChatCounts = Partial<
  Record<
    'imported' | 'skippedDuplicates' | 'conversations' | 'projects' | 'documents' | 'imagesCopied',
    number
  >
>;

export function describeChatWork(work: WorkState<ChatAnswer>): Outcome {
  const { results, failures, isStopping } = work;
  const total = (name: keyof ChatCounts) => results.reduce((sum, answer) => sum + (answer[name] ?? 0), 0);
  const problems = [
    ...failures.map(({ name, reason }) => `${name}: ${reason}`),
    ...results.flatMap(({ errors }) => errors),
  ];
  if (results.length === 0) return describeNothing(problems, isStopping);
  return describeChats(
    {
      imported: total('imported'),
      skippedDuplicates: total('skippedDuplicates'),
      conversations: total('conversations'),
      projects: total('projects'),
      documents: total('documents'),
      imagesCopied: total('imagesCopied'),
    },
    problems,
    isStopping,
  );
}

export function describeChats(counts: ChatCounts, problems: string[], isStopped: boolean): Outcome {
  const { imported = 0, skippedDuplicates = 0, conversations = 0 } = counts;
  const { projects = 0, documents = 0, imagesCopied = 0 } = counts;
  const known = `${count(skippedDuplicates, 'message')} ${skippedDuplicates === 1 ? 'was' : 'were'} here already.`;
  const place = conversations > 0 ? ` from ${count(conversations, 'conversation')}` : '';
  const isNothingNew = imported === 0 && documents === 0;
  if (isNothingNew && skippedDuplicates === 0 && !isStopped) {
    const hint = 'Is it the export itself? Some downloads have a file of their own for each kind of data.';
    return { headline: 'No conversations were found', details: [hint], problems, hasFailed: true };
  }
  return {
    headline: isNothingNew ? 'Nothing new' : `${count(imported, 'new message')}${place}`,
    details: [
      isStopped && 'Stopped. What was read until then stays; the same file goes on from there.',
      skippedDuplicates > 0 && known,
      documents > 0 && `${count(documents, 'document')} from ${count(projects, 'project')}.`,
      imagesCopied > 0 && `${count(imagesCopied, 'picture')}.`,
    ].filter((line) => line !== false),
    problems,
    hasFailed: false,
  };
}

export function describeNothing(problems: string[], isStopped: boolean): Outcome {
  const isFailure = problems.length > 0;
  return {
    headline: isStopped && !isFailure ? 'Stopped before anything was read' : 'Nothing was imported',
    details: [],
    problems,
    hasFailed: isFailure,
  };
}

/** As in "1 page" and "1,200 pages". */
export function count(number: number, noun: string, plural = `${noun}s`): string {
  return `${number.toLocaleString()} ${number === 1 ? noun : plural}`;
}
