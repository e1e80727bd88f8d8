/*
 * Answers a brief with a few interview questions from a model. The request is checked and cut to
 * size, the press profile is looked up, and both go into the prompt. The reply is then parsed
 * leniently, since models vary the shape they were asked for, and its questions are cleaned,
 * limited to the count and given ids. Bad requests end in a refusal with status 400, unusable
 * replies in an ordinary error.
 */
import { Router } from 'express';
import { cutText } from '#shared/texts/cut-text.js';
import { isRecord, type JsonRecord, listOf, recordOf, textOf } from '#shared/values/unknown-values.js';
import { isWritingType } from '#shared/writing/writing.js';
import type { InterviewQuestion, QuestionsAnswer } from '#shared/writing/writing-requests.js';
import { Refusal } from '../../../utils/system/http/refusal.js';
import { askWritingModel } from '../ask-model.js';
import { findPressProfile } from '../drafting/written-draft.js';
import { nameSources } from '../prompt-blocks/name-sources.js';
import { createStep, openWriting, type WritingContext } from '../writing-context.js';
import {
  composeInterviewerPrompt,
  composeInterviewRequest,
  type InterviewSource,
} from './interview-prompt.js';

const USUAL_COUNT = 4;
const MAX_LABEL_LENGTH = 200;
/**
 * More than the prompt shows of a source, as the prompt shortens each one again.
 */
const MAX_SOURCE_LENGTH = 8000;
/**
 * Measured after trimming: 19 characters are dropped, 20 are kept.
 */
const SHORTEST_SOURCE = 20;
/** A field without a name that we know may also hold a number or a category. */
const SHORTEST_UNNAMED = 6;

/** Asks the user questions whose answers a press release can quote. Stores nothing. */
export function createInterviewRoutes(context: WritingContext) {
  return Router().post(
    '/content/qa/generate-questions',
    createStep(context, async (req, context) => {
      const files = openWriting(context);
      const body = recordOf(req.body);
      // A missing or unknown type passes as a press release; only a known type of another kind is
      // refused.
      if (isWritingType(body.writingType) && body.writingType !== 'press_release') {
        throw new Refusal(
          400,
          `Q&A is currently press-release-only (got: ${body.writingType}). Blog Q&A may come in a future release.`,
        );
      }
      const brief = textOf(body.brief).trim();
      if (!brief) {
        throw new Refusal(
          400,
          'Brief is required — describe what the press release is about so the questions are relevant.',
        );
      }
      // A missing count, zero or text that is no number becomes 4; 1 is raised to 2 and 20 lowered
      // to 8.
      const count = Math.min(8, Math.max(2, Number(body.count) || USUAL_COUNT));
      const pressProfile = await findPressProfile(files, textOf(body.pressProfileId));
      const sources = listOf(body.sources).flatMap(readSource);
      const { text } = await askWritingModel(context, {
        system: composeInterviewerPrompt(count),
        user: composeInterviewRequest({
          brief,
          count,
          pressProfile,
          spokesperson: readSpokesperson(body.spokesperson) ?? pressProfile?.mediaContact,
          sources,
          previousQuestions: listOf(body.previousQuestions)
            .map((question) => textOf(question).trim())
            .filter(Boolean),
        }),
        feature: 'content-writing-qa-questions',
        json: {},
      });
      // This gets the same filtered list that the prompt was made from, so both have the sources
      // in the same order.
      const questions = readQuestions(text, count).map((question) => ({
        ...question,
        text: nameSources(question.text, sources),
      }));
      return { questions } satisfies QuestionsAnswer;
    }),
  );
}

/**
 * Gives undefined when name and role are both blank, so that the caller can fall back to the
 * profile's contact.
 */
function readSpokesperson(value: unknown): { name: string; role: string } | undefined {
  const { name, role } = recordOf(value);
  const spokesperson = { name: textOf(name).trim(), role: textOf(role).trim() };
  return spokesperson.name || spokesperson.role ? spokesperson : undefined;
}

/**
 * Returns a list of one or none, so that flatMap drops sources too short to be of use.
 */
function readSource(value: unknown): InterviewSource[] {
  const { label, content, sourceUrl } = recordOf(value);
  const source = {
    label: cutText(textOf(label).trim(), MAX_LABEL_LENGTH),
    content: cutText(textOf(content).trim(), MAX_SOURCE_LENGTH),
    sourceUrl: textOf(sourceUrl).trim(),
  };
  return source.content.length < SHORTEST_SOURCE ? [] : [source];
}

function readQuestions(reply: string, count: number): InterviewQuestion[] {
  if (!reply) throw new Error('Model returned no questions');
  const value = parseReply(reply);
  const { questions, Questions, items } = recordOf(value);
  // The named lists come before the value itself, which is only a list when the model left out the
  // object around it. An empty list under "questions" still wins over a filled one under "items".
  const found = [questions, Questions, items, value].find(Array.isArray) ?? [];
  const now = Date.now();
  // Blank items go before the cut, so they don't use up the count. The ids are numbered before
  // that and may have gaps, but stay unique within a reply.
  const usable = found
    .map((item, index) => ({ id: `q-${now}-${index}`, text: extractQuestionText(item) }))
    .filter(({ text }) => text)
    .slice(0, count);
  if (usable.length === 0) {
    throw new Error(
      'Model returned an unrecognized question format — try Regenerate, or report this if it persists.',
    );
  }
  return usable;
}

/** Sentences around a bare object are an answer of another kind, in which it may be only an example. */
function parseReply(reply: string): unknown {
  // The first fenced block wins and the text around it is ignored; without a fence the whole reply
  // has to be JSON.
  const [, fenced = reply] = /```(?:json)?([\s\S]*?)```/.exec(reply) ?? [];
  try {
    return JSON.parse(fenced);
  } catch {
    throw new Error('Model returned malformed JSON for questions');
  }
}

function extractQuestionText(item: unknown): string {
  if (!isRecord(item)) return textOf(item).trim();
  const { text, question, Question, q, prompt, content, value }: JsonRecord = item;
  // A blank " " counts as found here and hides later names, but trimming empties it, and the
  // search through all fields follows.
  const named = textOf([text, question, Question, q, prompt, content, value].find(Boolean)).trim();
  if (named) return named;
  const texts = Object.values(item).map((field) => textOf(field).trim());
  // In {"kind":"open","words":"How does it work?"} the four letters of "open" are too few, so the
  // second field is taken.
  return texts.find((field) => field.length >= SHORTEST_UNNAMED) ?? '';
}
