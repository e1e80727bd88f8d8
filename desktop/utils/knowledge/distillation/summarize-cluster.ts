/*
 * Gives a cluster of memories a topic label and a short summary. The setting for distillation
 * decides the path: with a local model only that one is asked, otherwise the providers that have a
 * key are asked in a fixed order until one gives a usable answer. Each answer passes through the
 * same reader, which accepts it only with both a topic and a summary. When no answer is usable,
 * the result is put together from frequent words and the first memories, without any model.
 */
import { createWorkSlices } from '#base/processes/work-slices.js';
import { PROVIDERS } from '#shared/models/catalog.js';
import { cutText } from '#shared/texts/cut-text.js';
import { toLine } from '#shared/texts/to-line.js';
import { errorMessage, recordOf } from '#shared/values/unknown-values.js';
import type { StoredEntry } from '#store/records/memory-entry.js';
import type { RouteContext } from '../../../server/route-context.js';
import { isLocalModelId } from '../../models/model-id/model-id.js';
import { fieldText, shortenTitle } from '../../models/model-output/field-text.js';
import { parseModelJson } from '../../models/model-output/parse-model-json.js';
import { effectiveFor } from '../../models/model-policy/resolve-model.js';
import { hasApiKey } from '../../models/providers/provider-keys.js';

export type SummaryServices = Pick<RouteContext, 'debugLog' | 'settingsManager' | 'writeText'>;

/** `provider` is `heuristic` when no model has written it. */
export type TopicSummary = {
  topic: string;
  summary: string;
  provider: string;
  /** Why no model has, although one was asked. */
  problem?: string;
};

type Members = readonly Pick<StoredEntry, 'content'>[];

/** The first ones, which the model reads. */
export const MAX_MEMBERS = 15;
/**
 * Together with the cap on members this bounds the memory text in the prompt to about 15 times
 * 300, or 4500, characters.
 */
const MAX_MEMBER_LENGTH = 300;
const MAX_TOPIC_LENGTH = 80;

/** In the order in which they are asked. */
const ASKED_PROVIDERS = ['anthropic', 'openai', 'google'] as const;

/** Names what memories have in common. Rejects when that is meant for a local model, and none answers. */
export async function summarizeCluster(
  cluster: { id: number; members: Members },
  { debugLog, settingsManager, writeText }: SummaryServices,
): Promise<TopicSummary> {
  const settings = settingsManager.getSettings();
  const request = {
    prompt: writePrompt(cluster.members),
    maxTokens: 300,
    feature: 'distillation-cluster-synthesis',
    route: '/api/distill/run',
  };
  // This branch always returns or throws, so the loop over the providers below is never reached
  // with a local model. An answer that cannot be used still leads to the word count.
  if (isLocalModelId(effectiveFor('distillation', settings))) {
    // Whoever chose this computer does not want their memories sent to a provider instead.
    const answer = readTopic(await writeText({ ...request, functionKey: 'distillation' }));
    return answer ?? describeByWords(cluster);
  }
  // Holds the message of the latest failed call, so a second failure replaces the first. It
  // reaches the caller only if no later provider answers, and an answer that merely lacks a topic
  // or summary leaves it unset.
  let problem: string | undefined;
  for (const provider of ASKED_PROVIDERS) {
    // Without any key the loop asks nobody, and the result comes from the word count with no
    // problem attached.
    if (!hasApiKey(provider, settings)) continue;
    try {
      const answer = readTopic(await writeText({ ...request, model: PROVIDERS[provider].presets.budget }));
      if (answer) return answer;
    } catch (error) {
      debugLog('[distillation] a provider gave no summary');
      problem = errorMessage(error);
    }
  }
  return { ...(await describeByWords(cluster)), ...(problem && { problem }) };
}

/**
 * Half an answer counts as none: a topic without a summary gives undefined, which sends the caller
 * on to the next provider or to the word count.
 */
function readTopic({ text, provider }: { text: string; provider: string }): TopicSummary | undefined {
  const answer = recordOf(parseModelJson(text));
  const topic = toLine(fieldText(answer.topic));
  const summary = fieldText(answer.summary);
  return topic && summary ? { topic, summary, provider } : undefined;
}

function writePrompt(members: Members): string {
  const texts = members
    .slice(0, MAX_MEMBERS)
    .map(({ content }, index) => `[${index + 1}] ${cutText(content, MAX_MEMBER_LENGTH)}`);
  return `These are a cluster of ${members.length} related memories from a knowledge management system. Give them a short topic label of 2 to 5 words, and write a canonical summary of 2 to 4 sentences that captures the key knowledge.

Memories:
${texts.join('\n\n')}

Answer in this exact JSON form:
{"topic": "...", "summary": "..."}`;
}

/** The words that occur most often, and how the first memories begin. */
async function describeByWords({ id, members }: { id: number; members: Members }): Promise<TopicSummary> {
  const counts = new Map<string, number>();
  const slices = createWorkSlices();
  for (const { content } of members) {
    // A large cluster is counted in slices, with a wait between them, so that other work gets its
    // turn.
    if (slices.isOver()) await slices.next();
    for (const word of content.toLowerCase().split(/\s+/)) {
      // Words of up to four letters are dropped, which removes many filler words. "Garden bees
      // garden honey" counts garden twice and honey once, while bees is too short, so the topic
      // becomes "garden honey". Punctuation stays attached, so "honey," and "honey" are counted
      // apart.
      if (word.length > 4) counts.set(word, (counts.get(word) ?? 0) + 1);
    }
  }
  const words = [...counts].sort(([, a], [, b]) => b - a).slice(0, 3);
  // Words with equal counts keep the order in which they were first met. With no word long enough
  // the label falls back to the id, such as "Cluster 7".
  const topic = words.map(([word]) => word).join(' ') || `Cluster ${id}`;
  const beginnings = members.slice(0, 3).map(({ content }) => cutText(content, 100));
  return {
    topic: shortenTitle(topic, MAX_TOPIC_LENGTH),
    summary: beginnings.join('. '),
    provider: 'heuristic',
  };
}
