import type { ToolCallRecord } from '#shared/lumora/lumora-turn.js';
import type { TokenCounts } from '#shared/models/usage.js';
import type { CallCosts, StreamTurnOptions, TurnUsage } from './turn-types.js';

export type TurnReport = ReturnType<typeof createTurnReport>;

type TextPiece = { text: string; isNewPiece: boolean };

/** Gathers what is said and done in a turn, and tells it at once: what the caller shows is what the turn returns. */
export function createTurnReport({ writeEvent }: Pick<StreamTurnOptions, 'writeEvent'>) {
  const speech = createTextFlow((text) => void writeEvent({ type: 'delta', text }));
  const thoughts = createTextFlow((text) => void writeEvent({ type: 'thinking-delta', text }));
  const toolCalls: ToolCallRecord[] = [];
  const usage: TurnUsage = {
    inputTokens: 0,
    outputTokens: 0,
    cacheReadTokens: 0,
    cacheCreationTokens: 0,
    calls: 0,
  };
  /** Prices depend on how much a single request holds. */
  const spentByCall: CallCosts[] = [];
  let answeredBy: string | undefined;
  let hasActed = false;
  let leftOutCount = 0;

  async function startTool({
    textPosAtCall,
    ...tool
  }: Pick<ToolCallRecord, 'id' | 'name' | 'args' | 'textPosAtCall'>): Promise<void> {
    hasActed = true;
    await writeEvent({ type: 'tool-start', tool, textPosAtCall });
  }

  async function finishTool(call: ToolCallRecord): Promise<void> {
    const { id, name, status, result } = call;
    toolCalls.push(call);
    await writeEvent({ type: 'tool-result', tool: { id, name }, status, result });
  }

  function addUsage(spent: TokenCounts, model?: string): void {
    usage.inputTokens += spent.inputTokens;
    usage.outputTokens += spent.outputTokens;
    usage.cacheReadTokens += spent.cacheReadTokens;
    usage.cacheCreationTokens += spent.cacheCreationTokens;
    usage.calls += 1;
    spentByCall.push({ ...spent, model });
    answeredBy = model ?? answeredBy;
  }

  return {
    addText: speech.add,
    addThought: thoughts.add,
    startTool,
    finishTool,
    addUsage,
    noteLeftOut(count: number): void {
      leftOutCount = count;
    },
    /** Where in the text a call made now stands. */
    textLength: () => speech.read().text.length,
    /** True once another model could not begin anew unnoticed. */
    hasBegun: () => hasActed || speech.read().text !== '',
    read: () => ({
      assistantText: speech.read().text,
      textSeams: speech.read().seams,
      thinkingText: thoughts.read().text,
      toolCalls,
      usage,
      spentByCall,
      leftOutCount,
      ...(answeredBy && { model: answeredBy }),
    }),
  };
}

/** Pieces of text as paragraphs. Blank ones, which some models put before their calls, leave no trace. */
function createTextFlow(write: (text: string) => void) {
  let text = '';
  let seams = 0;
  /** The blank beginning of a piece, until it turns out to say something. */
  let opening: string | undefined;

  function add(piece: TextPiece): void {
    if (piece.isNewPiece) opening = '';
    if (opening === undefined) {
      append(piece.text);
      return;
    }
    opening += piece.text;
    if (!opening.trim()) return;
    if (/\S$/.test(text)) {
      seams += 1;
      append('\n\n');
    }
    append(opening);
    opening = undefined;
  }

  function append(more: string): void {
    text += more;
    write(more);
  }

  return { add, read: () => ({ text, seams }) };
}
