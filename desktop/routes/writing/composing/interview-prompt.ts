/*
 * Builds the two texts that ask a model for interview questions: fixed instructions with the JSON
 * shape of the reply, and a request with the facts of one release. The request is a list of lines
 * joined at the end, in which a block without content is left out together with its heading.
 * Sources are numbered from 1 in the order given, so the caller must filter them beforehand.
 */
import { shortenText } from '#shared/texts/cut-text.js';
import type { PressProfile } from '#shared/writing/writing.js';
import { parseUrl } from '../../../security/trusted-url.js';
import { when } from '../prompt-blocks/prompt-lines.js';

/**
 * Missing values are empty strings, not undefined: the address is put into the source's heading
 * line by a plain truth test.
 */
export type InterviewSource = { label: string; content: string; sourceUrl: string };

type Interview = {
  brief: string;
  count: number;
  pressProfile: PressProfile | null;
  spokesperson: { name: string; role: string } | undefined;
  sources: InterviewSource[];
  previousQuestions: string[];
};

/**
 * Each source gives the prompt at most an excerpt of this length, though callers may hand over
 * longer texts.
 */
const MAX_SOURCE_LENGTH = 1500;

/**
 * The key "questions" with objects that hold "text" is what the reader of the reply looks for
 * first, so the two should change together.
 */
export function composeInterviewerPrompt(count: number): string {
  return `You are an interviewer helping draft a press release.

The user's answers will be used VERBATIM as direct quotes in the release. Your questions must draw short, quotable, attributable statements, not long answers.

Question characteristics:
- Open-ended but focused: each leads to an answer of 1 to 3 sentences that the user would be comfortable seeing in quotation marks under their name.
- Different angles: the announcement's what, why now, what it means for users, and broader implications. Never several variations of one angle.
- Specific to the brief. No generic questions about the company.
- Easy to answer aloud, without notes.
- One sentence per question. No compound questions.

Return EXACTLY this JSON shape — no markdown fences, no prose around the JSON:
{
  "questions": [
    { "text": "First question?" },
    { "text": "Second question?" }
  ]
}

Generate exactly ${count} questions.`;
}

export function composeInterviewRequest(interview: Interview): string {
  const { brief, count, pressProfile, spokesperson, sources, previousQuestions } = interview;
  // A name or a role alone is enough: "Jo" and "Press" give "Jo, Press", and a missing role gives
  // "Jo" without a comma. With neither, the line is left out.
  const speaker = [spokesperson?.name, spokesperson?.role].filter(Boolean).join(', ');
  const organization = pressProfile?.organization.name;
  const boilerplate = pressProfile?.boilerplate;
  return [
    'Writing type: press release',
    ...when(speaker, `Spokesperson (the person who will be answering): ${speaker}`),
    ...when(organization, `Organization: ${organization}`),
    ...when(boilerplate, `Organization context (for grounding your questions):\n${boilerplate}`),
    '',
    'Press release brief (what the release is about):',
    brief,
    ...when(
      sources.length > 0,
      '',
      'Source material (factual grounding for the questions — do NOT quote from these, just use as context for what is real about this announcement):',
      sources.flatMap(describeSource),
    ),
    ...when(
      previousQuestions.length > 0,
      '',
      'PREVIOUSLY GENERATED QUESTIONS (avoid repeating these — produce a fresh angle):',
      previousQuestions.map((question) => `- ${question}`),
    ),
    '',
    `Generate ${count} interview questions now, in the JSON shape specified.`,
  ].join('\n');
}

function describeSource({ label, content, sourceUrl }: InterviewSource, index: number): string[] {
  const host = parseUrl(sourceUrl)?.hostname.replace(/^www\./, '');
  const name = label || host || `Source ${index + 1}`;
  return [
    `[${index + 1}] ${name}${sourceUrl && ` — ${sourceUrl}`}`,
    shortenText(content, MAX_SOURCE_LENGTH),
    '',
  ];
}
