/*
 * Fetches the keystones of a scope from the server and shows the approved ones, either as a list
 * or, when collapsed, as the beginning of the latest. The answer lives in the component and not in
 * the node's data, and a window event makes it load again. Until the first answer there is neither
 * a count nor a list, only a loading text or the error.
 */
import { KeyRound } from 'lucide-react';
import { useState } from 'react';
import { useAnswer } from '#lib/server/use-answer.js';
import { useWindowEvent } from '#lib/window/window-events.js';
import type { NodeData } from '#shared/graph/graph-records.js';
import type { KeystoneList as KeystoneLists } from '#shared/memory/keystones.js';
import { shortenText } from '#shared/texts/cut-text.js';
import { NODE_KIND_THEME } from '../../../graph/node-themes.js';
import { NodeBody } from '../../kit/node-body.js';
import { NodeButton } from '../../kit/node-button.js';
import { NodeColumn } from '../../kit/node-column.js';
import { NodeHeader } from '../../kit/node-header.js';
import { NodeShell } from '../../kit/node-shell.js';
import type { CanvasNodeProps } from '../../node-component.js';
import { KeystoneList } from './keystone-list.js';

type KeystoneData = NodeData & { scope?: string };

const COMPACT_LENGTH = 220;

/** The keystones that the user has approved. Models are told of them by the server, with or without this node. */
export function KeystoneNode({ id, data, selected }: CanvasNodeProps<KeystoneData>) {
  const { scope = 'global', projectId } = data;
  // The project is added only when there is one; an undefined value would otherwise be sent as the
  // word 'undefined'. Without a scope the node asks for 'global'.
  const query = new URLSearchParams({ scope, ...(projectId && { projectId }) });
  const { data: lists, error, reload } = useAnswer<KeystoneLists>(`/api/keystone2/list?${query}`);
  // Sent when keystones change elsewhere, so that the node does not go on showing an old list.
  useWindowEvent('kestrelbay:keystone-updated', () => void reload());
  const [isCompact, setIsCompact] = useState(false);
  // The first entry counts as the latest. It is undefined before the answer and for an empty list,
  // which the compact view tells in words.
  const [latest] = lists?.approved ?? [];
  return (
    <NodeShell {...{ id, data, selected }} look={NODE_KIND_THEME.keystone} minWidth={320} minHeight={120}>
      <NodeColumn>
        <NodeHeader icon={KeyRound} title={data.label || 'Keystone Memories'} isBypassed={data.bypassed}>
          {lists && <span>Approved: {lists.approved.length}</span>}
          <NodeButton look="quiet" aria-expanded={!isCompact} onClick={() => setIsCompact(!isCompact)}>
            {isCompact ? 'Expand' : 'Collapse'}
          </NodeButton>
        </NodeHeader>
        <NodeBody>
          {error && (
            <p role="alert" className="mb-2 break-words text-bad">
              {error}
            </p>
          )}
          {!lists && !error && <p className="text-ink-faint">Loading...</p>}
          {lists && !isCompact && <KeystoneList keystones={lists.approved} />}
          {lists && isCompact && (
            <p className="whitespace-pre-wrap break-words">
              {latest ? shortenText(latest.content, COMPACT_LENGTH, '...') : 'No approved keystone yet.'}
            </p>
          )}
        </NodeBody>
      </NodeColumn>
    </NodeShell>
  );
}
