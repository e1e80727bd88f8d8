import { TOOL_NODE_TYPES } from '#shared/graph/node-families.js';
import { FAMILY_KEYS, NAMED_PROVIDERS } from '#shared/models/catalog.js';
import { isRecord, type JsonRecord, listOf, recordOf, textOf } from '#shared/values/unknown-values.js';
import { choice, choices, describeParameters, text } from '../../../tools/catalogue/parameters.js';
import { readText } from '../tool-arguments.js';
import { ToolError } from '../tool-error.js';
import type { ToolFamily, ToolTurn } from '../tool-types.js';
import { readProviders, requireNodeId } from './canvas-arguments.js';
import { changeCanvas, mintNodeId } from './change-canvas.js';
import { textOrNull } from './describe-node.js';
import { createGraphFinder, findNode, type GraphNode } from './find-graph.js';
import { createDownstreamWalk } from './provider-answers.js';

const PANEL = NAMED_PROVIDERS.map((id) => FAMILY_KEYS[id]);

const roundtableId = text('The id that `spawn_roundtable` gave you, which begins with rt-');

/** The assistant has several models answer, and their answers brought together in one. */
export function createRoundtableTools(services: Parameters<typeof createGraphFinder>[0]): ToolFamily {
  const graphs = createGraphFinder(services);

  async function spawnRoundtable(args: JsonRecord, turn: ToolTurn) {
    const content = readText(args, 'content');
    if (!content) throw new ToolError('content is required.');
    const providers = readProviders(args, PANEL);
    if (new Set(providers).size < 2) {
      throw new ToolError(`Roundtable needs at least 2 providers from ${PANEL.join(', ')}.`);
    }
    const synthesisDepth = args.synthesisDepth === 'detailed' ? 'detailed' : 'basic';
    const nodeId = mintNodeId('rt');
    await changeCanvas(turn, {
      type: 'lumora-canvas-spawn-roundtable',
      nodeId,
      content,
      providers,
      synthesisDepth,
    });
    const note = `Roundtable spawned (id: ${nodeId}, providers: ${providers.join(', ')}). The panel will respond and synthesize on canvas. Read the synthesis later via read_node_content on the response node.`;
    return { success: true, nodeId, providers, synthesisDepth, note };
  }

  async function fireRoundtable(args: JsonRecord, turn: ToolTurn) {
    const id = requireNodeId(
      args,
      'nodeId is required. Pass the ID returned from your spawn_roundtable call.',
    );
    const graph = (await graphs.findViewGraph(turn)) ?? (await graphs.findGraphContainingNode(id));
    if (!graph) throw new ToolError(`Could not locate graph for node '${id}'.`);
    const node = findNode(graph, id);
    if (!node) {
      throw new ToolError(`Node '${id}' not found. Did you pass the correct nodeId from spawn_roundtable?`);
    }
    requireRoundtable(
      node,
      'fire_roundtable only works on Roundtable input nodes spawned via spawn_roundtable.',
    );
    await changeCanvas(turn, { type: 'lumora-canvas-fire-roundtable', nodeId: id });
    const note = `Roundtable ${id} fired. Providers are responding in parallel + synthesis will follow downstream. Streams will appear on the user's canvas. Read the synthesis response via read_node_content once it lands (give it 10-20s for the full panel + synthesis to complete).`;
    return { success: true, nodeId: id, note };
  }

  async function readRoundtableResponses(args: JsonRecord, turn: ToolTurn) {
    const id = requireNodeId(
      args,
      'nodeId is required. Pass the Roundtable input nodeId from spawn_roundtable.',
    );
    const graph = (await graphs.findViewGraph(turn)) ?? (await graphs.findGraphContainingNode(id));
    if (!graph) throw new ToolError(`Could not locate graph for Roundtable '${id}'.`);
    const node = findNode(graph, id);
    if (!node) throw new ToolError(`Roundtable node '${id}' not found.`);
    requireRoundtable(node, 'read_roundtable_responses only works on Roundtable input nodes.');

    const reached = createDownstreamWalk(graph)(id);
    // Each run leaves a node of its own below those of the runs before.
    const [latest] = reached
      .filter(({ type }) => type === 'enhancedLumoraResponse')
      .sort((a, b) => (b.y ?? 0) - (a.y ?? 0));
    const panelResponses = listOf(latest?.data.roundtableResults).map(describePanelAnswer);
    const synthesis = latest ? describeSynthesis(latest) : null;
    const toolsObserved = reached
      .filter(({ type }) => TOOL_NODE_TYPES.has(type))
      .map(({ id, type, data }) => ({ nodeId: id, type, toolName: textOrNull(data.toolName) }));
    const { userMessage, roundtableConfig } = node.data;
    const parts = [
      `${panelResponses.length} panel round(s)`,
      synthesis
        ? `synthesis ${synthesis.streamStatus} (${synthesis.contentLength} chars)`
        : 'no synthesis yet',
      ...(toolsObserved.length > 0 ? [`${toolsObserved.length} tool call(s) in the panel chain`] : []),
    ];
    return {
      roundtableNodeId: id,
      graphId: graph.graphId,
      prompt: textOf(userMessage),
      roundtableConfig: isRecord(roundtableConfig) ? roundtableConfig : null,
      panelResponses,
      synthesis,
      toolsObserved,
      summary: `${parts.join('; ')}.`,
    };
  }

  return {
    view: 'flows',
    place: 'Flows',
    tools: [
      {
        name: 'spawn_roundtable',
        description:
          'Puts a roundtable onto the canvas: several models answer, and a synthesis brings their answers together in one. For distinct voices side by side use `add_orchestrator_input`. The node lies ready, but nothing runs before the user sends it or you call `fire_roundtable`.',
        parameters: describeParameters(
          {
            content: text('What the panel answers'),
            providers: choices(PANEL, 'The panel, of 2 to 4 models. A local model cannot sit on it'),
            synthesisDepth: choice(
              ['basic', 'detailed'],
              'basic when left out; detailed for a longer synthesis',
            ),
          },
          ['content', 'providers'],
        ),
        needsYes: false,
        run: spawnRoundtable,
      },
      {
        name: 'fire_roundtable',
        description:
          'Starts a roundtable that `spawn_roundtable` has put onto the canvas. When you wait with it, the user can change the panel before.',
        parameters: describeParameters({ nodeId: roundtableId }, ['nodeId']),
        needsYes: false,
        run: fireRoundtable,
      },
      {
        name: 'read_roundtable_responses',
        description:
          'Reads what came of a roundtable: the answer of each model on the panel and, apart from them, the synthesis. Use it when the user asks for the result, or to compare how the models reasoned with what the synthesis has kept.',
        parameters: describeParameters({ nodeId: roundtableId }, ['nodeId']),
        source: 'the canvas',
        needsYes: false,
        run: readRoundtableResponses,
      },
    ],
  };
}

function requireRoundtable({ id, type }: GraphNode, advice: string): void {
  if (type === 'enhancedLumoraInput') return;
  throw new ToolError(`Node '${id}' is type '${type}', not enhancedLumoraInput. ${advice}`);
}

function describePanelAnswer(answer: unknown) {
  const { model, provider, text, response, latencyMs, processingTime, tokenCount } = recordOf(answer);
  const content = textOf(text) || textOf(response);
  return {
    model: textOrNull(model),
    provider: textOrNull(provider),
    content,
    contentLength: content.length,
    latencyMs: [latencyMs, processingTime].find((value) => typeof value === 'number') ?? null,
    tokenCount: typeof tokenCount === 'number' ? tokenCount : null,
  };
}

function describeSynthesis({ id, data }: GraphNode) {
  const content = textOf(data.content);
  return {
    content,
    streamStatus: textOf(data.streamStatus) || 'complete',
    contentLength: content.length,
    stage: textOrNull(recordOf(data.synthesisProcess).stage),
    nodeId: id,
  };
}
