import type { RouteContext } from '../../../server/route-context.js';
import { parseCutList, requireModelList } from '../../models/model-output/parse-model-list.js';

type IdeaQuestion = {
  system: string;
  prompt: string;
  cloudModel?: string;
} & (
  | { functionKey: 'ideaMiner'; feature: 'idea-mining'; route: '/api/idea-miner' }
  | { functionKey: 'proposalMiner'; feature: 'proposal-mining'; route: '/api/proposal-miner' }
);

const MAX_TOKENS = 8192;

/** The list that a model answers, as far as it got. What it throws is for the user to read. */
export async function askForIdeas(
  { writeText }: Pick<RouteContext, 'writeText'>,
  question: IdeaQuestion,
): Promise<{ elements: unknown[]; model: string }> {
  const { text, isTruncated, model } = await writeText({ ...question, maxTokens: MAX_TOKENS });
  if (!isTruncated) return { elements: requireModelList(text), model };
  const elements = parseCutList(text);
  if (!elements) throw new Error('The answer of the model broke off before its first idea');
  return { elements, model };
}
