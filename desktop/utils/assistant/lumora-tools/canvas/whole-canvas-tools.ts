/*
 * Declares the tools with which the model acts on the canvas: adding a node that asks for a
 * choice, arranging the graph anew, and emptying it. Each run checks or normalises its arguments
 * first, then awaits `changeCanvas` with a typed message, and only then builds its answer, so a
 * change that throws is not reported as a success. The runs share no state; what links them to the
 * conversation is the `turn` that they hand on.
 */
import {
  choice,
  describeParameters,
  flag,
  number,
  text,
  texts,
} from '../../../tools/catalogue/parameters.js';
import { CLEAR_CANVAS } from '../../../tools/consent/canvas-questions.js';
import { readText } from '../tool-arguments.js';
import { ToolError } from '../tool-error.js';
import type { ToolFamily } from '../tool-types.js';
import { readNames, readPlace } from './canvas-arguments.js';
import { changeCanvas, LUMORA_SOURCE, mintNodeId } from './change-canvas.js';

export const wholeCanvasTools: ToolFamily = {
  view: 'flows',
  place: 'Flows',
  tools: [
    {
      name: 'create_decision_point',
      description:
        'Puts a question with its options onto the canvas, which the user resolves there by choosing one. It is for a real choice between a few things, not for an open question. Later, `read_node_content` tells you what they chose.',
      parameters: describeParameters(
        {
          question: text('What is to be decided'),
          options: texts('What can be chosen: at least 2 options'),
          x: number(
            'In canvas coordinates; without x and y, the node goes to the middle of what the user sees',
          ),
          y: number('In canvas coordinates'),
        },
        ['question', 'options'],
      ),
      needsYes: false,
      async run(args, turn) {
        const question = readText(args, 'question');
        if (!question) throw new ToolError('question is required.');
        // The count below is taken from what `readNames` returns, not from the raw argument, and
        // `optionCount` in the answer is that same number.
        const options = readNames(args.options);
        if (options.length < 2) throw new ToolError('At least 2 options required.');
        // The id is made here, before the change, so that the message and the answer name the same
        // node and the model can refer to it later.
        const nodeId = mintNodeId('decision');
        await changeCanvas(turn, {
          type: 'lumora-canvas-create-decision-point',
          nodeId,
          question,
          options,
          ...readPlace(args),
          createdBy: LUMORA_SOURCE,
        });
        const note = `Decision Point created (id: ${nodeId}). The user can resolve it by selecting an option.`;
        return { success: true, nodeId, question, optionCount: options.length, note };
      },
    },
    {
      name: 'auto_layout_graph',
      description:
        'Arranges all nodes of the canvas anew, along their connections. Only when the user asks for order: it moves what the user has placed by hand.',
      parameters: describeParameters({
        direction: choice(['LR', 'TB'], 'LR for left to right, as when left out, or TB for top to bottom'),
      }),
      needsYes: false,
      async run(args, turn) {
        // Whatever is not exactly 'TB' becomes 'LR', so a missing direction, or 'tb' in small
        // letters, lays the graph out from left to right.
        const direction = args.direction === 'TB' ? 'TB' : 'LR';
        await changeCanvas(turn, { type: 'lumora-canvas-auto-layout', direction });
        const note = `Auto-layout triggered (${direction}). The canvas is being repositioned.`;
        return { success: true, direction, note };
      },
    },
    {
      name: 'clear_canvas',
      description:
        'Removes every node and every connection of the canvas. Only when the user has explicitly asked you to wipe all of it, and knows what is lost.',
      parameters: describeParameters({ confirm: flag('Must be true') }, ['confirm']),
      // Null means that there is nothing to ask. Without `confirm: true` the user is not bothered
      // with a question, as `run` refuses such a call anyway.
      needsYes: ({ confirm }) => (confirm === true ? CLEAR_CANVAS : null),
      async run(args, turn) {
        // Needed besides `needsYes`, which only picks the question and lets an unconfirmed call
        // through to here. The comparison is strict: the text 'true' is refused, too.
        if (args.confirm !== true) {
          throw new ToolError(
            'clear_canvas requires confirm: true. Did the user explicitly ask to wipe everything? If you have any doubt, ask them in chat first.',
          );
        }
        await changeCanvas(turn, { type: 'lumora-canvas-clear' });
        return { success: true, note: 'Canvas cleared. All nodes and edges removed.' };
      },
    },
  ],
};
