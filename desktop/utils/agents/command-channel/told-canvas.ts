import { randomUUID } from 'node:crypto';
import { restoreCode } from '#shared/graph/moved-code.js';
import { isRecord, type JsonRecord, listOf, recordOf, textOf } from '#shared/values/unknown-values.js';
import type { MemoryManager } from '#store/memory-manager.js';
import { isOutside } from '#store/privacy/audience.js';
import type { createCommandChannel } from './command-channel.js';

/** Carries out commands on the open canvas, and answers programs outside only what they may read of its nodes. */
export function createToldCanvas(
  { execute }: Pick<ReturnType<typeof createCommandChannel>, 'execute'>,
  memoryManager: Pick<MemoryManager, 'loadGraphDefinition' | 'tellNodes'>,
): typeof execute {
  const tell: typeof execute = async (commandId, action, params) => {
    const answer = await execute(commandId, action, params);
    if (typeof answer === 'string' || !answer.success || !isOutside()) return answer;
    const { graphId: id, ...result } = recordOf(answer.result);
    const graphId = textOf(id);
    if (action === 'get-node-data') {
      return { success: true, result: (await memoryManager.tellNodes(graphId, [result]))?.[0] ?? {} };
    }
    if (action === 'find-response-node') return { success: true, result: await tellAnswer(result) };
    if (action !== 'get-graph-state') return answer;
    const nodes = await tellSummaries(graphId, listOf(result.nodes).filter(isRecord));
    return { success: true, result: { graphId, ...result, nodes } };
  };
  return tell;

  /** Its text is told as its node tells it. */
  async function tellAnswer({ text, ...found }: JsonRecord): Promise<JsonRecord> {
    if (text === undefined) return found;
    const node = await tell(randomUUID(), 'get-node-data', { nodeId: found.responseNodeId });
    const data = recordOf(typeof node !== 'string' && node.success && recordOf(node.result).data);
    return { ...found, text: restoreCode(textOf(data.content), data) };
  }

  /** The canvas tells only how texts begin. What gives one away may come later, where it was saved as a whole. */
  async function tellSummaries(graphId: string, nodes: readonly JsonRecord[]): Promise<JsonRecord[]> {
    const saved = recordOf(await memoryManager.loadGraphDefinition(graphId).catch(() => null));
    const kept = new Map(
      listOf(saved.nodes)
        .filter(isRecord)
        .filter(({ data }) => recordOf(data).isPrivate)
        .map(({ id, data }) => [id, data]),
    );
    const told = await memoryManager.tellNodes(graphId, nodes);
    return (told ?? []).map((node, place) => {
      // This node would be filled anew, and its summary has nothing but its name.
      const { data } = node.type === 'contextProfile' ? nodes[place]! : node;
      return { ...node, data: kept.get(node.id) ?? data };
    });
  }
}
