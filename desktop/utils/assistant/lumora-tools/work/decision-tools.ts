import type { RouteContext } from '#desktop/server/route-context.js';
import { type JsonRecord, textOf } from '#shared/values/unknown-values.js';
import { createDecisionLog } from '../../../agents/decisions/decision-log.js';
import { describeParameters, text } from '../../../tools/catalogue/parameters.js';
import { askToTellOthers, joinQuestions } from '../../../tools/consent/ask-to-tell-others.js';
import { askIfLed } from '../../../tools/consent/outside-texts.js';
import { readText, requireText } from '../tool-arguments.js';
import { ToolError } from '../tool-error.js';
import { readQuestion, type ToolFamily } from '../tool-types.js';

type DecisionServices = Pick<
  RouteContext,
  'activeProfileId' | 'memoryManager' | 'notebookManager' | 'projectIndexUtils' | 'recordChange' | 'clock'
>;

const DECISION_TEXTS = ['topic', 'choice', 'rationale', 'alternatives', 'context'];

/** The assistant writes down what she and the user have decided. */
export function createDecisionTools(services: DecisionServices): ToolFamily {
  const { activeProfileId, memoryManager } = services;
  const decisionLog = createDecisionLog(services);

  async function logDecision(args: JsonRecord) {
    const decision = {
      topic: requireText(args, 'topic'),
      choice: requireText(args, 'choice'),
      rationale: requireText(args, 'rationale'),
      alternatives: readWords(args, 'alternatives'),
      context: readWords(args, 'context'),
      projectId: readText(args, 'projectId'),
      source: 'mcp-agent',
      recordedBy: 'AI agent (logged via Lumora chat overlay)',
    };
    if (!activeProfileId) throw new ToolError('No active profile.');
    const logged = await decisionLog.log(activeProfileId, decision);
    return {
      success: true,
      ...logged,
      note: 'Decision logged to Agent Hub → Decisions tab.',
    };
  }

  return {
    view: 'agentHub',
    place: 'the Agent Hub view',
    tools: [
      {
        name: 'log_decision',
        description:
          'Records a significant decision on architecture, design or process, with its reasons, in the lasting log that the Agent Hub shows on its Decisions tab. The entry says that an AI wrote it. It is not for trifles or passing preferences. Ask the user before you log one, and afterwards say what you have recorded and where it is found.',
        parameters: describeParameters(
          {
            topic: text('A few words, such as storage-format'),
            choice: text('What was decided'),
            rationale: text('Why'),
            alternatives: text('What else was considered'),
            context: text('Constraints and trade-offs'),
            projectId: text('The project that it belongs to'),
          },
          ['topic', 'choice', 'rationale'],
        ),
        // Coding assistants are told of it, and go by it.
        needsYes: async (args, { conversation }) =>
          joinQuestions(
            await askToTellOthers(memoryManager, {
              place: 'the log of decisions',
              text: DECISION_TEXTS.map((name) => textOf(args[name])).join('\n'),
              known: readQuestion(conversation),
              projectId: readText(args, 'projectId'),
            }),
            askIfLed({
              title: `Log this decision on “${textOf(args.topic)}”?`,
              message: `“${textOf(args.choice)}”\n\n${textOf(args.rationale)}`,
              confirmLabel: 'Log it',
            }),
          ),
        run: logDecision,
      },
    ],
  };
}

/** Models also write them as a list of texts. */
function readWords(args: JsonRecord, name: string): string {
  const words = [args[name] || []].flat();
  if (words.some((each) => typeof each === 'object')) throw new ToolError(`${name} must be a text`);
  return words.join('\n');
}
