import type { NodeData } from '#shared/graph/graph-records.js';
import { randomId } from '#shared/values/random-id.js';
import { listOf, recordOf, textOf } from '#shared/values/unknown-values.js';

type DecisionOption = { id: string; label: string; description?: string };

export type DecisionPointData = NodeData & {
  question?: string;
  options?: DecisionOption[];
  /** The id of the chosen option; a response in the user's own words takes its place. */
  selectedOption?: string;
  customResponse?: string;
};

/** Agents often give the mere texts, and without an id nobody could tell what was chosen. */
export function readOptions({ options }: NodeData): DecisionOption[] {
  return listOf(options).map((option) => {
    const { id, label, description } = recordOf(option);
    const text = textOf(label) || textOf(option);
    return { id: textOf(id) || text, label: text, description: textOf(description) };
  });
}

/** The options under these names. Those that were there already stay as they were. */
export function keepOptions(data: NodeData, labels: string[]): DecisionOption[] {
  const known = readOptions(data);
  return [...new Set(labels)].map(
    (label) => known.find((option) => option.label === label) ?? { id: randomId(4), label },
  );
}
