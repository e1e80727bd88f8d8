import { readAuthor } from '#shared/graph/message-author.js';
import { QUESTION_TYPES, TOOL_NODE_TYPES } from '#shared/graph/node-families.js';
import { FAMILY_KEYS, NAMED_PROVIDERS } from '#shared/models/catalog.js';
import { type JsonRecord, listOf, textOf } from '#shared/values/unknown-values.js';
import { choices, describeParameters, integer, text } from '../../../tools/catalogue/parameters.js';
import { readText } from '../tool-arguments.js';
import { ToolError } from '../tool-error.js';
import type { ToolFamily, ToolTurn } from '../tool-types.js';
import { readLimit, readProviders } from './canvas-arguments.js';
import { changeCanvas, LUMORA_SOURCE, mintNodeId } from './change-canvas.js';
import { textOrNull } from './describe-node.js';
import { createGraphFinder, findNode, type GraphNode } from './find-graph.js';
import {
  createDownstreamWalk,
  describeAnswer,
  groupAnswers,
  type ProviderAnswer,
} from './provider-answers.js';

const PROVIDERS = [...NAMED_PROVIDERS.map((id) => FAMILY_KEYS[id]), 'local'];
const USUAL_LABEL = 'Orchestrator Input';
const LIMIT = { fallback: 10, max: 25 };

/** Nodes with a message that something answers; the last two stand in older graphs. */
const INPUT_TYPES: ReadonlySet<string> = new Set([...QUESTION_TYPES, 'textInput', 'localInput']);

const refuse = (tool: string) => (view: string) =>
  `${tool} is only available on the Flows canvas. The user is currently on '${view}'.`;

/** The assistant has several models answer on the canvas, and reads what they said. */
export function createOrchestratorTools(services: Parameters<typeof createGraphFinder>[0]): ToolFamily {
  const graphs = createGraphFinder(services);

  async function addOrchestratorInput(args: JsonRecord, turn: ToolTurn) {
    const content = readText(args, 'content');
    if (!content) throw new ToolError('add_orchestrator_input requires non-empty content.');
    const providers = readProviders(args, PROVIDERS);
    if (providers.length === 0) {
      throw new ToolError(
        `add_orchestrator_input requires at least one valid provider from ${JSON.stringify(PROVIDERS)}.`,
      );
    }
    const label = readText(args, 'label');
    const nodeId = mintNodeId('orch');
    await changeCanvas(turn, {
      type: 'orchestrator-input-added',
      nodeId,
      content,
      providers,
      ...(label && { label }),
      source: LUMORA_SOURCE,
      tool: 'add_orchestrator_input',
    });
    return {
      success: true,
      orchestratorNodeId: nodeId,
      content,
      providers,
      label: label || USUAL_LABEL,
      note: `Orchestrator Input node created on the Flows canvas (id: ${nodeId}). Response nodes are streaming in parallel for each provider. The user can see them appear in real time. To synthesize what the models said, call \`read_orchestrator_responses({ orchestratorNodeId: "${nodeId}" })\` on a later turn (give the streams a few seconds to land first).`,
    };
  }

  async function readOrchestratorResponses(args: JsonRecord, turn: ToolTurn) {
    const id = readText(args, 'orchestratorNodeId');
    if (!id) {
      throw new ToolError(
        'orchestratorNodeId is required. Pass the ID returned from your add_orchestrator_input call, or use list_recent_orchestrators to find one.',
      );
    }
    const graph = (await graphs.findViewGraph(turn)) ?? (await graphs.findGraphContainingNode(id));
    if (!graph) {
      throw new ToolError(
        `Could not locate graph for orchestrator '${id}'. The node may have been deleted, or no graph contains it. Try list_recent_orchestrators to see available orchestrators.`,
      );
    }
    const node = findNode(graph, id);
    if (!node) {
      throw new ToolError(
        `Orchestrator node '${id}' not found in graph '${graph.graphId}'. The user may have deleted it, or you may be passing a stale ID — try list_recent_orchestrators.`,
      );
    }
    if (node.type !== 'orchestratorInput') {
      throw new ToolError(
        `Node '${id}' is type '${node.type}', not orchestratorInput. Pass the ID of an orchestrator node specifically.`,
      );
    }
    const reached = createDownstreamWalk(graph)(id);
    const answers = groupAnswers(reached);
    const selectedProviders = listOf(node.data.selectedProviders).map(textOf);
    const missingProviders = selectedProviders.filter(
      (name) => !answers.some((answer) => answer.provider === name),
    );
    const toolsObserved = reached
      .filter(({ type }) => TOOL_NODE_TYPES.has(type))
      .map(({ id, type, data }) => ({
        nodeId: id,
        type,
        toolName: textOrNull(data.toolName),
        status: textOrNull(data.status),
      }));
    return {
      orchestratorNodeId: id,
      graphId: graph.graphId,
      content: textOf(node.data.userMessage),
      selectedProviders,
      missingProviders,
      label: textOrNull(node.data.label),
      responses: answers.map((answer) => ({
        ...describeAnswer(answer),
        primaryNodeId: answer.parts[0]?.id ?? null,
        allNodeIds: answer.parts.map(({ id }) => id),
        label: textOrNull(answer.parts[0]?.data.label),
      })),
      toolsObserved,
      summary: summarizeAnswers(answers, missingProviders, toolsObserved.length),
    };
  }

  async function listRecentOrchestrators(args: JsonRecord, turn: ToolTurn) {
    const graph = (await graphs.findViewGraph(turn)) ?? (await graphs.findMostRecentGraph());
    if (!graph) {
      const graphId = textOf(turn.viewContext.graphId) || null;
      return { graphId, orchestrators: [], note: 'No graphs found for this user.' };
    }
    const all = graph.nodes.filter(({ type }) => type === 'orchestratorInput').sort(compareLowestFirst);
    const orchestrators = all.slice(0, readLimit(args, LIMIT)).map(({ id, y = 0, data }) => ({
      nodeId: id,
      content: textOf(data.userMessage),
      selectedProviders: listOf(data.selectedProviders),
      label: textOf(data.label) || USUAL_LABEL,
      source: readAuthor({ id, type: 'orchestratorInput', data }),
      interactionState: textOf(data.interactionState) || 'ready',
      positionY: y,
    }));
    const left = all.length - orchestrators.length;
    const rest = left > 0 ? ` ${left} older ones stand above them.` : '';
    const summary = `Found ${orchestrators.length} orchestrator node(s) in graph '${graph.graphId}'.${rest}`;
    return { graphId: graph.graphId, orchestrators, summary };
  }

  async function readAllCanvasResponses(args: JsonRecord, turn: ToolTurn) {
    const { graph, resolvedVia } = await resolveGraph(readText(args, 'graphId'), turn);
    if (!graph) throw new ToolError('No graph found. The user may not have any canvas content yet.');
    const walkDownstream = createDownstreamWalk(graph);
    const all = graph.nodes
      .filter(({ type }) => INPUT_TYPES.has(type))
      .sort(compareLowestFirst)
      .map((anchor) => ({ anchor, answers: groupAnswers(walkDownstream(anchor.id)) }));
    const answered = all.filter(({ answers }) => answers.length > 0);
    const inOrder = [...answered, ...all.filter(({ answers }) => answers.length === 0)];
    const chains = inOrder.slice(0, readLimit(args, LIMIT)).map(({ anchor, answers }) => ({
      chainAnchor: describeAnchor(anchor),
      responses: answers.map(describeAnswer),
      responseCount: answers.length,
    }));
    const totalResponses = all.reduce((sum, { answers }) => sum + answers.length, 0);
    const summarizedChainCount = all.length - chains.length;
    const rest =
      summarizedChainCount > 0
        ? ` (returning detail for top ${chains.length}; ${summarizedChainCount} older chains summarized)`
        : '';
    return {
      graphId: graph.graphId,
      resolvedVia,
      totalChains: all.length,
      totalResponses,
      chains,
      summarizedChainCount,
      summary: `Graph '${graph.graphId}' has ${all.length} input chain(s) with ${totalResponses} total response(s)${rest}.`,
    };
  }

  async function resolveGraph(graphId: string, turn: ToolTurn) {
    const named = graphId ? await graphs.loadGraph(graphId) : null;
    if (named) return { graph: named, resolvedVia: 'arg' };
    const open = await graphs.findViewGraph(turn);
    if (open) return { graph: open, resolvedVia: 'viewContext' };
    return { graph: await graphs.findMostRecentGraph(), resolvedVia: 'most-recent-fallback' };
  }

  return {
    view: 'flows',
    place: 'Flows',
    tools: [
      {
        name: 'add_orchestrator_input',
        description:
          'Puts a message onto the canvas in your own name, and has several models answer it at once, each in a response node of its own. Only when the user explicitly wants that on the canvas: to compare models, or to ask several of them quickly. It is never your usual way of answering. The node is marked as yours, so that its text is not taken for the voice of the user. Afterwards confirm what you sent, and to which models.',
        parameters: describeParameters(
          {
            content: text(
              "What each model answers, as a rule the user's question in words for the models, or a quotation to compare",
            ),
            providers: choices(
              PROVIDERS,
              'Who answers: 2 to 5, depending on what is asked; claude, gpt and gemini when the user names none',
            ),
            label: text('What the node is called; "Orchestrator Input" when left out'),
          },
          ['content', 'providers'],
        ),
        needsYes: false,
        run: addOrchestratorInput,
        refuse: (view) =>
          `${refuse('add_orchestrator_input')(view)} Tell them to switch to Flows first if they want canvas orchestration.`,
      },
      {
        name: 'read_orchestrator_responses',
        description:
          'Reads what each model has answered to a message that you sent to several, so that you can compare and sum up: you cannot see the canvas otherwise. While an answer is still `streaming`, read again a moment later, or work with those that are complete.',
        parameters: describeParameters(
          {
            orchestratorNodeId: text(
              'The `orchestratorNodeId` that `add_orchestrator_input` gave you. When you no longer know it, call `list_recent_orchestrators` first',
            ),
          },
          ['orchestratorNodeId'],
        ),
        source: 'the canvas',
        needsYes: false,
        run: readOrchestratorResponses,
        refuse: refuse('read_orchestrator_responses'),
      },
      {
        name: 'list_recent_orchestrators',
        description:
          'Lists the messages on the canvas that went to several models, the newest first, each with its node id, text, models and label. It finds the id for `read_orchestrator_responses` when you no longer know it.',
        parameters: describeParameters({
          limit: integer('How many at most: 10 when left out, 25 at most'),
        }),
        needsYes: false,
        run: listRecentOrchestrators,
        refuse: refuse('list_recent_orchestrators'),
      },
      {
        name: 'read_all_canvas_responses',
        description:
          'Reads every answer on the canvas, grouped by the message above it, and tells whether the user or you wrote that message. Use it when the user asks about the answers on the canvas in general, when you do not know the id of a message, when `read_orchestrator_responses` found nothing, or for an overview.',
        parameters: describeParameters({
          graphId: text('Another graph than the one that the user has open'),
          limit: integer(
            'How many messages with their answers in full: 10 when left out, 25 at most. Further ones are only counted',
          ),
        }),
        source: 'the canvas',
        needsYes: false,
        run: readAllCanvasResponses,
        refuse: refuse('read_all_canvas_responses'),
      },
    ],
  };
}

/** What lies lowest on the canvas is taken for the newest. */
function compareLowestFirst(a: GraphNode, b: GraphNode): number {
  return (b.y ?? 0) - (a.y ?? 0);
}

function describeAnchor({ id, type, y = 0, data }: GraphNode) {
  return {
    nodeId: id,
    type,
    authorSource: readAuthor({ id, type, data }),
    content: textOf(data.userMessage),
    label: textOrNull(data.label),
    interactionState: textOrNull(data.interactionState),
    positionY: y,
  };
}

function summarizeAnswers(answers: ProviderAnswer[], missingProviders: string[], toolCount: number): string {
  const count = (status: string) => answers.filter(({ streamStatus }) => streamStatus === status).length;
  const streaming = count('streaming');
  const failed = count('error');
  const parts = [
    `${answers.length} provider response(s) found`,
    `${count('complete')} complete`,
    streaming > 0 && `${streaming} still streaming`,
    failed > 0 && `${failed} errored`,
    missingProviders.length > 0 &&
      `${missingProviders.length} provider(s) missing from canvas: ${missingProviders.join(', ')}`,
    toolCount > 0 && `${toolCount} tool call(s) observed in the fan-out chain`,
  ];
  return `${parts.filter(Boolean).join('; ')}.`;
}
