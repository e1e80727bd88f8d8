import { CopyPlus, Lock, LockOpen, Pause, Play, RotateCw, ScanText, Trash2, Unplug } from 'lucide-react';
import type { MenuEntry } from '#lib/ui/menu-entries.js';
import type { CanvasNode } from '#shared/graph/graph-records.js';
import type { CanvasOps } from '../../controller/canvas-ops.js';
import { changeForUser } from '../../controller/user-changes.js';
import { isLeftOut } from '../../history/memo/left-out.js';
import { convertImageToDescription } from './convert-image.js';
import { listCopyEntries } from './copy/copy-entries.js';
import { askToDelete, disconnectNode, duplicateNode, toggleBypass } from './node-actions.js';
import { canRerun, rerunTool } from './rerun-tool.js';
import { listSharingEntries } from './share-answer.js';

/** What can be done with one node, from a look at what it is. */
export function listNodeMenuEntries(canvas: CanvasOps, node: CanvasNode): MenuEntry[] {
  const { id, type = 'node', data } = node;
  const { isLocked } = data;
  const bypassed = isLeftOut(canvas, node);

  return [
    { heading: `${type.charAt(0).toUpperCase()}${type.slice(1)} • ${id.slice(0, 8)}...` },
    'separator',
    {
      label: bypassed ? 'Enable Node' : 'Bypass Node',
      icon: bypassed ? <Play className="text-good" /> : <Pause className="text-sun" />,
      onSelect: () => toggleBypass(canvas, id),
    },
    // The others could only fail, and what they have done would then pass for undone.
    ...(type === 'toolCall' && canRerun(data.toolName)
      ? [
          {
            label: 'Re-run Tool',
            icon: <RotateCw />,
            onSelect: () => void canvas.runTurn(() => rerunTool(canvas, id)),
          },
        ]
      : []),
    'separator',
    ...(type === 'imageContext' && !bypassed
      ? ([
          {
            label: 'Convert to Description',
            icon: <ScanText className="text-good" />,
            onSelect: () => void canvas.runTurn(() => convertImageToDescription(canvas, id)),
          },
          'separator',
        ] as const)
      : []),
    { label: 'Duplicate', icon: <CopyPlus />, onSelect: () => duplicateNode(canvas, id) },
    ...listCopyEntries(canvas, node),
    'separator',
    { label: 'Disconnect Node', icon: <Unplug />, onSelect: () => disconnectNode(canvas, id) },
    'separator',
    {
      label: isLocked ? 'Unlock Node' : 'Lock Node',
      icon: isLocked ? <LockOpen className="text-good" /> : <Lock className="text-info" />,
      onSelect: () => changeForUser(canvas, () => canvas.updateNodeData(id, { isLocked: !isLocked })),
    },
    ...listSharingEntries(canvas, node),
    'separator',
    { label: 'Delete', icon: <Trash2 />, isDanger: true, onSelect: () => askToDelete(canvas, id) },
  ];
}
