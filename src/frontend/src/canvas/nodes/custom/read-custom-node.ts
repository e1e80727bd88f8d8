import { type CustomNodeSummary, findMappedTool, summarizeManifest } from '#shared/graph/custom-nodes.js';
import { isRecord, type JsonRecord, listOf, recordOf, textOf } from '#shared/values/unknown-values.js';

/** A kind of node as the canvas shows it. A model has written it, so what is odd in it is left out here. */
export type CustomNode = CustomNodeSummary & {
  id: string;
  /** The source text of the node's own visual. */
  component: string;
  /** The form by which the user runs the node's tool; null when there is none. */
  fields: InputField[] | null;
  /** What it runs: one tool, or several for work that takes long. */
  tool: string | undefined;
  steps: ToolStep[];
  isLongRunning: boolean;
  readsUpstream: boolean;
  /** As it was written. */
  manifest: JsonRecord;
};

export type InputField = {
  name: string;
  type: string;
  label: string;
  placeholder: string;
  isRequired: boolean;
  options: { value: string; label: string }[];
  default: unknown;
};

/** A call as the manifest plans it. Arguments that it leaves open come from the form. */
type ToolStep = { tool: string; args?: unknown };

export function readCustomNode(manifest: JsonRecord, component: string, id: string, name = id): CustomNode {
  const summary = summarizeManifest(manifest, name);
  const { pattern, includeContext, ...execution } = recordOf(manifest.execution);
  const isLongRunning = pattern === 'poll' || pattern === 'progress';
  const tool = findMappedTool(summary.toolMapping);
  const { type } = summary;
  return {
    ...summary,
    id: textOf(manifest.id) || id,
    component,
    fields: type !== 'output' && isRecord(manifest.inputConfig) ? readFields(manifest.inputConfig) : null,
    tool,
    steps: isLongRunning ? listSteps(execution) : tool ? [{ tool }] : [],
    isLongRunning,
    readsUpstream: includeContext === 'auto',
    manifest,
  };
}

function readFields({ fields }: JsonRecord): InputField[] {
  return listOf(fields).flatMap((field) => {
    const { name, type, label, placeholder, required, options, default: start } = recordOf(field);
    if (typeof name !== 'string' || !name) return [];
    return [
      {
        name,
        type: textOf(type),
        label: textOf(label) || name,
        placeholder: textOf(placeholder),
        isRequired: Boolean(required),
        options: listOf(options).map((option) => {
          const value = String(recordOf(option).value ?? '');
          return { value, label: textOf(recordOf(option).label) || value };
        }),
        default: start,
      },
    ];
  });
}

function listSteps(execution: JsonRecord): ToolStep[] {
  const steps = [execution.start, execution.poll, execution.result, execution.cancel, execution];
  return steps.flatMap((step) => {
    const { tool, args } = recordOf(step);
    return typeof tool === 'string' && tool ? [{ tool, ...(isRecord(args) && { args }) }] : [];
  });
}
