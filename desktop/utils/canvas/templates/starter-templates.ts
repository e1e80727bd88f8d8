import { USUAL_PANEL } from '#shared/graph/roundtable-config.js';
import type { CanvasTemplate } from '#shared/projects/templates.js';

export type BuiltInTemplate = Omit<CanvasTemplate, 'createdAt' | 'createdBy'>;

/** Small examples of how nodes work together. Longer ones lie beside `help-content.json`. */
export const STARTER_TEMPLATES: readonly BuiltInTemplate[] = [
  {
    templateId: 'builtin_two_model_comparison',
    name: 'Two-Model Comparison',
    description:
      'One prompt goes to Claude and GPT only, and a neutral synthesis compares how each of them answered. Providers, rounds and synthesis can be changed on the node.',
    category: 'comparison',
    nodeTemplates: [
      node('t1', 'enhancedLumoraInput', 'Roundtable: Claude vs GPT', [0, 0], {
        showRoundtableConfig: true,
        roundtableConfig: {
          enabled: true,
          ...USUAL_PANEL,
          synthesisDepth: 'basic',
          synthesisMode: 'neutral',
          mode: 'roundtable',
          rounds: 1,
          toolMode: 'prefer',
        },
      }),
    ],
    edgeTemplates: [],
  },
  {
    templateId: 'builtin_three_model_relay',
    name: 'Three-Model Relay',
    description:
      'Claude, GPT and Gemini in a chain that forwards by itself: each model builds on the answer before.',
    category: 'relay',
    nodeTemplates: [
      node('t1', 'claudeInput', 'Claude (Start)', [0, 0]),
      node('t2', 'gptInput', 'GPT (Relay)', [500, 0]),
      node('t3', 'geminiInput', 'Gemini (Relay)', [1000, 0]),
    ],
    edgeTemplates: [
      { sourceTempId: 't1', targetTempId: 't2', autoForward: true },
      { sourceTempId: 't2', targetTempId: 't3', autoForward: true },
    ],
  },
  {
    templateId: 'builtin_code_review',
    name: 'Code Review Pipeline',
    description: 'Claude writes code and GPT reviews it, both with the same code file at hand.',
    category: 'code-review',
    nodeTemplates: [
      node('t1', 'codeFile', 'Source Code', [0, 0], { filePath: 'src/example.ts', language: 'typescript' }),
      node('t2', 'claudeInput', 'Claude (Author)', [400, 0]),
      node('t3', 'gptInput', 'GPT (Reviewer)', [400, 300]),
    ],
    edgeTemplates: [
      { sourceTempId: 't1', targetTempId: 't2' },
      { sourceTempId: 't1', targetTempId: 't3' },
    ],
  },
  {
    templateId: 'builtin_research_pipeline',
    name: 'Research Pipeline',
    description:
      'Research a topic with a model: what you know stands in a text block, and the model sums up what it finds.',
    category: 'research',
    nodeTemplates: [
      node('t1', 'textContextBlock', 'Research Context', [0, 0], {
        placeholder: 'Paste research materials, URLs, or notes here...',
      }),
      node('t2', 'claudeInput', 'Claude (Researcher)', [400, 0]),
    ],
    edgeTemplates: [{ sourceTempId: 't1', targetTempId: 't2' }],
  },
  {
    templateId: 'builtin_context_aware_chat',
    name: 'Context-Aware Chat',
    description: 'Your Context Profile, connected to Claude, for a conversation that knows who you are.',
    category: 'chat',
    nodeTemplates: [
      node('t1', 'contextProfile', 'Your Profile', [0, 0]),
      node('t2', 'claudeInput', 'Claude', [400, 0]),
    ],
    edgeTemplates: [{ sourceTempId: 't1', targetTempId: 't2' }],
  },
];

function node(tempId: string, type: string, label: string, [x, y]: [number, number], data: object = {}) {
  return { tempId, type, relativePosition: { x, y }, data: { label, ...data } };
}
