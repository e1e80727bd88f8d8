import { listOf, recordOf, textOf } from '../values/unknown-values.js';
import { CHAT_RESPONSE_TYPES, QUESTION_TYPES } from './node-families.js';

/** The nodes of a canvas that show a turn. */
export type TurnNodes = { question?: string; answers: string[] };

/**
 * The turn of which a node shows the answer. A roundtable is called like its node. So are a question that nobody has answered,
 * and what was imported or comes from early versions.
 */
export function nameTurn({ id, data }: { id?: unknown; data?: unknown }): string {
  return textOf(recordOf(data).turnId) || textOf(id);
}

/** All turns of a canvas, by their ids. */
export function findTurns(graph: unknown): Map<string, TurnNodes> {
  const { nodes, edges } = recordOf(graph);
  const turns = new Map<string, TurnNodes>();
  const questions = new Set<string>();
  const said: string[] = [];
  const turnsOfNodes = new Map<string, string>();
  const open = (id: string) => {
    const turn = turns.get(id) ?? { answers: [] };
    turns.set(id, turn);
    return turn;
  };
  for (const node of listOf(nodes).map(recordOf)) {
    const id = textOf(node.id);
    turnsOfNodes.set(id, textOf(recordOf(node.data).turnId));
    if (CHAT_RESPONSE_TYPES.has(textOf(node.type))) open(nameTurn(node)).answers.push(id);
    if (!QUESTION_TYPES.has(textOf(node.type))) continue;
    questions.add(id);
    if (textOf(recordOf(node.data).userMessage)) said.push(id);
    for (const turn of listOf(recordOf(node.data).turnIds)) open(textOf(turn)).question = id;
  }

  // Early questions do not say in which turns they were asked.
  const before = new Map<string, string[]>();
  for (const edge of listOf(edges).map(recordOf)) {
    const [source, target] = [textOf(edge.source), textOf(edge.target)];
    // Where somebody has removed a question, its answer follows the one before.
    if (turnsOfNodes.get(source) && turnsOfNodes.get(source) !== turnsOfNodes.get(target)) continue;
    before.set(target, [...(before.get(target) ?? []), source]);
  }
  for (const turn of turns.values()) turn.question ??= findQuestion(turn.answers);
  const asked = new Set(Array.from(turns.values(), ({ question }) => question));
  for (const id of said) if (!asked.has(id)) open(id).question = id;
  return turns;

  function findQuestion(answers: readonly string[]): string | undefined {
    const reached = new Set(answers);
    for (const id of reached) {
      if (questions.has(id)) return id;
      for (const source of before.get(id) ?? []) reached.add(source);
    }
    return undefined;
  }
}
