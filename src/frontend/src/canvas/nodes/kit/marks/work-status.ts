import type { ComponentProps } from 'react';
import type { Badge } from '#lib/ui/badge.js';

type StatusStyle = { tone: ComponentProps<typeof Badge>['tone']; label: string };

/** How the state of a node's work is shown. Each table begins with what stands for states that it does not know. */
export type StatusStyles = Readonly<Record<string, StatusStyle>>;

export const HANDOFF_STATUS_STYLES: StatusStyles = {
  pending: { tone: 'sun', label: 'Pending' },
  in_progress: { tone: 'info', label: 'In Progress' },
  completed: { tone: 'good', label: 'Completed' },
  blocked: { tone: 'bad', label: 'Blocked' },
};

export const CODE_FILE_STATUS_STYLES: StatusStyles = {
  draft: { tone: 'info', label: 'Draft' },
  final: { tone: 'good', label: 'Final' },
  outdated: { tone: 'sun', label: 'Outdated' },
};

export const SHELL_STATUS_STYLES: StatusStyles = {
  running: { tone: 'info', label: 'Running' },
  completed: { tone: 'good', label: 'Completed' },
  failed: { tone: 'bad', label: 'Failed' },
};
