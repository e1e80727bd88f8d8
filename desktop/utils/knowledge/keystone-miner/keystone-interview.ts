/*
 * Runs a personal interview through the miner's model. One method has the model ask the next
 * question, the other has it condense an answer into a keystone and hands that to proposeKeystone.
 * Nothing of the interview is kept between calls: the caller passes the earlier questions and
 * answers in each time, while what is known of the user is read afresh from the keystone index.
 */
import { KEYSTONE_CATEGORIES, type Keystone } from '#shared/memory/keystones.js';
import { cutText } from '#shared/texts/cut-text.js';
import { recordOf, textOf } from '#shared/values/unknown-values.js';
import type { RouteContext } from '../../../server/route-context.js';
import { createIdentityFiles } from '../../models/chat/identity-files.js';
import { parseModelJson } from '../../models/model-output/parse-model-json.js';
import { isCurrent } from '../keystones/keystone.js';
import { readIndex } from '../keystones/keystone-index.js';
import { findSame } from '../keystones/propose-keystone.js';
import { createMinerModel, type MinerModelServices } from './ask-miner-model.js';
import { readCategory } from './miner-prompt.js';

export type InterviewServices = MinerModelServices &
  Pick<RouteContext, 'getKeystoneBaseDir' | 'proposeKeystone' | 'recordChange'>;

type Answered = { question: string; answer: string };

const MAX_DETAIL_LENGTH = 60;

/** Asks the user about themselves, one question at a time, and turns each answer into a proposal. */
export function createKeystoneInterview(services: InterviewServices) {
  const { getKeystoneBaseDir, proposeKeystone, recordChange } = services;
  const askModel = createMinerModel(services);

  // The model's text is returned as it came, without parsing, which is why the prompt insists on
  // the question alone. Pending keystones count as known too, so that the interview doesn't ask
  // about an answer that still waits for approval.
  async function askQuestion(previous: readonly Answered[], provider?: string): Promise<string> {
    const { approved = [], pending = [] } = await readIndex(getKeystoneBaseDir());
    return askModel({
      system: writeQuestionPrompt([...approved.filter(isCurrent), ...pending], previous),
      prompt: 'Ask the next interview question.',
      provider,
    });
  }

  async function proposeFromAnswer({ question, answer }: Answered, provider?: string) {
    const text = await askModel({
      system: writeProposalPrompt({ question, answer }),
      prompt: `Question: ${question}\nAnswer: ${answer}`,
      provider,
    });
    // Both checks below throw before anything is proposed, so an answer that cannot be parsed, or
    // whose content is blank after trimming, leaves the index as it was.
    const parsed = parseModelJson(text);
    if (parsed === undefined) throw new Error('Failed to parse LLM response');
    const { category: named, confidence, importance, ...fields } = recordOf(parsed);
    const content = textOf(fields.content).trim();
    if (!content) throw new Error('No content in proposal');
    // The match is exact: a category that is missing, misspelt or in other letter case becomes
    // 'identity'.
    const category = readCategory(named);
    // The fallbacks also replace a 0 from the model: a confidence of 0 is proposed as 0.9, an
    // importance of 0 as 0.7.
    const added = await proposeKeystone({
      content,
      category,
      source: 'interview',
      confidence: confidence || 0.9,
      importance: importance || 0.7,
    });
    // A refused proposal is no error. The index is read again to tell the caller whether the same
    // thing is among the pending ones; the isWaiting key is present only then. No change is
    // recorded on this path, since nothing was added.
    if (!added) {
      const { pending } = await readIndex(getKeystoneBaseDir());
      const userName = await createIdentityFiles({ memoryPath: getKeystoneBaseDir() }).readUserName();
      const isWaiting = findSame({ pending }, content, userName) !== undefined;
      return { proposal: { content, category }, isKnown: true as const, ...(isWaiting && { isWaiting }) };
    }
    recordChange('keystone', `Interview proposed: ${cutText(content, MAX_DETAIL_LENGTH)}...`);
    return { proposal: { content, category } };
  }

  return { askQuestion, proposeFromAnswer };
}

function writeQuestionPrompt(known: readonly Keystone[], previous: readonly Answered[]): string {
  const facts = known.map(
    ({ category, content }, place) => `${place + 1}. [${category || 'identity'}] ${content}`,
  );
  const pairs = previous.map(({ question, answer }) => `Q: ${question}\nA: ${answer}`);
  return `You conduct a personal profile interview for Kestrelbay, a knowledge management app, to learn who the user is.

What is known about the user:
${facts.join('\n') || '(none yet)'}

Questions and answers of this interview:
${pairs.join('\n\n') || '(first question)'}

Find a gap in what is known, and ask one question to fill it. Areas to explore: background, career, values, relationships, interests, goals, personality and memorable moments.

Rules:
- Ask exactly one question, in a conversational and warm tone.
- Leave out topics that are known already, and never repeat a question of this interview.
- When the profile is complete, go deeper into a known topic.
- Answer with the text of the question alone, without preamble or numbering.`;
}

function writeProposalPrompt({ question, answer }: Answered): string {
  // The field names in the JSON line have to match those that proposeFromAnswer takes out of the
  // parsed answer.
  return `You are a keystone curator for Kestrelbay. A keystone is a stable fact about a person that goes along with every conversation with an AI. Turn this answer of an interview into one keystone.

Question: ${question}
Answer: ${answer}

Rules:
- Capture the answer in one to three sentences, as a stable fact about the person.
- Write in the third person, of "the user" or "they".
- Keep the specific details of the answer, such as names, dates, places and preferences.
- It has to stand on its own, useful to an assistant that reads it cold.
- Choose the best category: ${KEYSTONE_CATEGORIES.join(', ')}.

Answer with this JSON object alone:
{"content": "the keystone", "category": "one of the categories", "confidence": 0.8 to 1.0, "importance": 0.5 to 1.0}`;
}
