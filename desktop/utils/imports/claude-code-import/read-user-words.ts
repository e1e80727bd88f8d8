import { isRecord, type JsonRecord, listOf, recordOf, textOf } from '#shared/values/unknown-values.js';

/** What the assistant itself writes in the user's place. */
const NOT_SAID = /^\s*(<local-command-|\[Request interrupted)/;
/** Its notes stand on lines of their own, beside the user's words too. */
const NOTES =
  /^[^\S\n]*(?:<(bash-stdout|bash-stderr|task-notification|system-reminder|ide_\w+)\b[^<>]*>[\s\S]*?<\/\1>\s*)+/gm;
/** The lines that it puts around what the user has pasted. */
const PASTE_MARKS = /^<\/?pasted_content\b[^<>\n]*>\n?/gm;
const COMMAND = /^\s*<(command-|bash-input)/;
/** Of a command, what the user has typed. */
const TYPED = /^(?:(?!<(?:command-args|bash-input)>)[\s\S])*<(command-args|bash-input)>([\s\S]*)<\/\1>/;
/** Commands that take a choice and no words, such as `/model opus`. */
const CHOICE =
  /<command-name>\/(?:add-dir|agents|cd|color|config|effort|fast|model|mcp|output-style|permissions|plugin|resume|theme)<\/command-name>/;
/** What was typed by whoever refused a tool stands in the place of its result. */
const REFUSAL = /^The user doesn't want to .*?\buser said:\n([\s\S]*)/;

/** What the user has said in a line of a transcript, among all that the assistant writes in their name. */
export function readUserWords({ type, message, attachment, toolUseResult }: JsonRecord): string {
  const content = type === 'attachment' ? recordOf(attachment).prompt : recordOf(message).content;
  const said = [
    ...readTexts(content).map(readWords),
    ...readRefusals(content),
    ...readAnswers(toolUseResult),
  ];
  return said.filter(Boolean).join('\n').trim();
}

export function readTexts(content: unknown): string[] {
  if (typeof content === 'string') return [content];
  return blocksOf(content, 'text').map(({ text }) => textOf(text));
}

function readWords(text: string): string {
  if (NOT_SAID.test(text) || CHOICE.test(text)) return '';
  if (COMMAND.test(text)) return TYPED.exec(text)?.[2] ?? '';
  return removePasteMarks(text.replace(NOTES, ''));
}

/** Earlier versions of the application have kept them. */
export function removePasteMarks(text: string): string {
  return text.replace(PASTE_MARKS, '');
}

function readRefusals(content: unknown): string[] {
  return blocksOf(content, 'tool_result')
    .filter(({ is_error }) => is_error === true)
    .map(({ content: result }) => REFUSAL.exec(readTexts(result).join('\n'))?.[1] ?? '');
}

/** Answers to the assistant's questions, as far as the user has typed them: the choices are the assistant's words. */
function readAnswers(result: unknown): string[] {
  const { questions, answers, annotations } = recordOf(result);
  return listOf(questions)
    .map(recordOf)
    .flatMap(({ question, options }) => {
      const choices = listOf(options).map((option) => textOf(recordOf(option).label));
      const answer = textOf(recordOf(answers)[textOf(question)]);
      const notes = textOf(recordOf(recordOf(annotations)[textOf(question)]).notes);
      return [leaveOutChoices(answer, choices), notes];
    });
}

/** Several choices, and what was typed beside them, are one list. */
function leaveOutChoices(answer: string, choices: string[]): string {
  const rest = choices.reduce((text, choice) => text.replace(`, ${choice}, `, ', '), `, ${answer}, `);
  return rest.slice(2, -2);
}

function blocksOf(content: unknown, wanted: string): JsonRecord[] {
  return listOf(content)
    .filter(isRecord)
    .filter(({ type }) => type === wanted);
}
