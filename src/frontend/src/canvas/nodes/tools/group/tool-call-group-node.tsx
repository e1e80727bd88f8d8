/*
 * Draws a node for several tool calls: a header that can be renamed, the counts, the keystones
 * proposed in the calls and, when open, a card for each call. Whether it is open and which card is
 * open are kept in the node's data and changed through the canvas. How a card is viewed is local
 * state, so it starts anew when the node is mounted again, while the open card is remembered.
 */
import { Database, Files, type LucideIcon, Terminal, Wrench } from 'lucide-react';
import { useState } from 'react';
import { listOf, ownValue } from '#shared/values/unknown-values.js';
import { ProposedKeystones } from '../../../../explorer/keystones/proposed-keystones.js';
import { useCanvas } from '../../../controller/canvas-context.js';
import { NODE_KIND_THEME } from '../../../graph/node-themes.js';
import { NodeButton } from '../../kit/node-button.js';
import { NodeShell } from '../../kit/node-shell.js';
import { RenamableHeader } from '../../kit/renamable-header.js';
import type { CanvasNodeProps } from '../../node-component.js';
import type { ToolCall, ToolCallGroupData } from '../tool-call-data.js';
import { GroupCounts } from './group-counts.js';
import type { CardView } from './tool-call-card.js';
import { ToolCallCards } from './tool-call-cards.js';

/**
 * The keys are the words that groupType can hold. Others, "mixed" among them, get the wrench.
 */
const GROUP_ICONS: Record<string, LucideIcon> = {
  file_operations: Files,
  data_query: Database,
  system: Terminal,
};

/** Several calls of one answer. */
export function ToolCallGroupNode({ id, data, selected }: CanvasNodeProps<ToolCallGroupData>) {
  const canvas = useCanvas();
  // By index of the call. Held here because hiding the details unmounts the cards, and their views
  // should outlast that.
  const [views, setViews] = useState<Record<number, CardView>>({});
  const { groupType = 'mixed', showExpanded: isOpen = false, expandedToolId, streamActive } = data;
  const calls = listOf(data.toolCalls) as ToolCall[];
  // A call without a status counts as running, so undefined, "pending" and "success" give 2. While
  // this is above 0 the node looks as if it is streaming, even when streamActive is off.
  const runningCount = calls.filter(({ status }) => !status || status === 'pending').length;
  const Icon = ownValue(GROUP_ICONS, groupType) ?? Wrench;

  // Hiding also forgets the open card, so the group opens again with all cards closed. Opening
  // keeps an id that is already in the data, so a card marked while the group was closed shows at
  // once. Both fields go into one update.
  function toggle(): void {
    canvas.updateNodeData(id, {
      showExpanded: !isOpen,
      expandedToolId: isOpen ? undefined : expandedToolId,
    });
  }

  return (
    <NodeShell
      {...{ id, data, selected }}
      look={NODE_KIND_THEME.tool}
      minWidth={400}
      minHeight={120}
      isStreaming={streamActive || runningCount > 0}
    >
      <RenamableHeader {...{ id, data }} icon={Icon} title="Tool Operations">
        <NodeButton
          look={isOpen ? 'filled' : 'plain'}
          aria-expanded={isOpen}
          title={isOpen ? 'Hide tool details' : 'Show tool details'}
          onClick={toggle}
        >
          {isOpen ? 'Hide' : 'Expand'}
        </NodeButton>
      </RenamableHeader>
      <GroupCounts data={data} calls={calls} runningCount={runningCount} />
      <div className="px-3 pb-3 empty:hidden">
        <ProposedKeystones calls={calls} />
      </div>
      {isOpen && (
        <ToolCallCards
          calls={calls}
          cardIdOf={(index) => `${id}-tool-${index}`}
          openCardId={expandedToolId}
          onOpen={(cardId) => canvas.updateNodeData(id, { expandedToolId: cardId })}
          views={views}
          onChangeViews={setViews}
        />
      )}
    </NodeShell>
  );
}
