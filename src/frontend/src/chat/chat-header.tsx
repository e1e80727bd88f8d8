import { ChevronDown, MessageSquarePlus, Pencil, Trash2 } from 'lucide-react';
import { useState } from 'react';
import { Button } from '#lib/ui/button.js';
import { Menu } from '#lib/ui/menu.js';
import { NameField } from '#lib/ui/name-field.js';
import { formatRelativeTime } from '#lib/words/format-times.js';
import { shortenText } from '#shared/texts/cut-text.js';
import { toLine } from '#shared/texts/to-line.js';
import { ProjectStrip } from '../canvas/chrome/top-bar/project-strip.js';
import { useProjectList } from '../canvas/chrome/top-bar/use-project-list.js';
import { WorkModeToggle } from '../canvas/chrome/work-mode/work-mode-toggle.js';
import { useCanvas } from '../canvas/controller/canvas-context.js';
import { readTextBox } from '../canvas/graph/kept-drafts.js';
import type { ConversationChain } from '../canvas/transcripts/conversation-chains.js';

const LONGEST_BEGUN = 40;

type ChatHeaderProps = {
  projectId: string;
  onSwitchProject: (projectId: string) => void;
  onSwitchToFlows: () => void;
  chains: ConversationChain[];
  chain: ConversationChain | undefined;
  onOpen: (conversationId: string) => void;
  onStart: () => void;
  /** The Explorer calls it so, too. */
  onRename: (name: string) => void;
  onDelete: () => void;
};

/** Which project and which of its conversations is open, and the ways to others. */
export function ChatHeader({
  projectId,
  onSwitchProject,
  onSwitchToFlows,
  chains,
  chain,
  onOpen,
  onStart,
  onRename,
  onDelete,
}: ChatHeaderProps) {
  const [renamedId, setRenamedId] = useState<string>();
  const { projects, isLoading } = useProjectList();
  const canvas = useCanvas();
  const readBegun = ({ id }: ConversationChain) => {
    const node = canvas.getNode(id);
    return node && toLine(readTextBox(canvas.graphId, node));
  };
  return (
    <ProjectStrip
      {...{ projects, isLoading, onSwitchProject }}
      currentProjectId={projectId}
      view="chat"
      onViewChange={(view) => view === 'flows' && onSwitchToFlows()}
    >
      {chain && chain.id === renamedId ? (
        <div className="flex w-80 min-w-0">
          <NameField
            label="Name of the conversation"
            start={chain.label}
            onCommit={(name) => {
              onRename(name);
              setRenamedId(undefined);
            }}
            onCancel={() => setRenamedId(undefined)}
          />
        </div>
      ) : (
        <Menu
          trigger={
            <Button
              size="small"
              className="min-w-32 max-w-80 shrink! justify-between! text-sm!"
              disabled={chains.length === 0}
            >
              <span className="truncate">{chain ? nameOf(chain) : 'No conversations'}</span>
              <ChevronDown className="text-ink-faint" />
            </Button>
          }
          entries={[
            { heading: 'Conversations on this canvas' },
            ...chains.map((other) => ({
              label: other.id === chain?.id ? nameOf(other) : nameOf(other, readBegun(other)),
              isCurrent: other.id === chain?.id,
              ...(other.lastTimestamp && { shortcut: formatRelativeTime(other.lastTimestamp) }),
              onSelect: () => onOpen(other.id),
            })),
            ...(chain && chain.messageCount > 0
              ? [
                  'separator' as const,
                  {
                    label: 'Rename this conversation',
                    icon: <Pencil />,
                    onSelect: () => setRenamedId(chain.id),
                  },
                  {
                    label: 'Delete this conversation',
                    icon: <Trash2 />,
                    isDanger: true,
                    onSelect: onDelete,
                  },
                ]
              : []),
          ]}
        />
      )}
      <Button size="small" aria-label="New conversation" title="New conversation" onClick={onStart}>
        <MessageSquarePlus />
        <span className="@max-[58rem]:hidden">New conversation</span>
      </Button>
      <div className="flex-1" />
      <WorkModeToggle />
    </ProjectStrip>
  );
}

/** Of a conversation without any message, `begun` is what the user has written and not sent. */
function nameOf({ label, messageCount }: ConversationChain, begun?: string): string {
  if (messageCount > 0) return label;
  return begun ? `Not sent yet: ${shortenText(begun, LONGEST_BEGUN)}` : 'New conversation';
}
