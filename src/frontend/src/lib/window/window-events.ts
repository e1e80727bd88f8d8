import { useEffect } from 'react';
import type { Memo } from '#shared/memory/memos.js';
import { useLatest } from '../ui/use-latest.js';
import type { CanvasEvents } from './canvas-events.js';

/** The events through which screens that do not know each other steer the interface. */
export type WindowEvents = CanvasEvents & {
  'kestrelbay:confirm': { message?: unknown; onConfirm?: () => void; confirmLabel?: string };
  'kestrelbay:switch-view': { view?: string };
  'kestrelbay:open-tasks': undefined;
  'kestrelbay:open-usage-cost': undefined;
  'kestrelbay:open-project-manager': undefined;
  'kestrelbay:open-api-providers': undefined;
  'kestrelbay:open-lumora-identity': undefined;
  'kestrelbay:open-keystones': undefined;
  /** The user's keystones have changed: whoever shows them loads them again. */
  'kestrelbay:keystone-updated': undefined;
  'kestrelbay:open-memos': { memo?: Memo } | undefined;
  'kestrelbay:open-documents': undefined;
  'kestrelbay:open-notebook': { pageId?: string } | undefined;
  /** Opens a graph, and begins at the first of the nodes that is there. */
  'kestrelbay:open-project-graph': { projectId?: string; graphId?: string; nodeIds?: readonly string[] };
  'kestrelbay:open-lumora-chat': unknown;
  /** Asks for the name of a new project, and puts it into the category unless the user chooses another. */
  'kestrelbay:new-project': { categoryId?: string } | undefined;
  'kestrelbay:lumora-view-context': unknown;
  /** Asks the open screen to tell the assistant once more what it shows. */
  'kestrelbay:request-view-context-republish': undefined;
  /** Shows the message at this place, or else the end. */
  'kestrelbay:lumora-load-conversation': { conversationId?: string; foundAt?: string };
  /** Editors lock what the assistant writes in, and read anew what she has written. */
  'kestrelbay:lumora-editing-piece': AssistantEdit;
  'kestrelbay:lumora-editing-page': AssistantEdit;
  'kestrelbay:lumora-editing-bio': AssistantEdit;
  'kestrelbay:lumora-updated-piece': { pieceId?: string; summary: string };
  'kestrelbay:lumora-updated-page': { pageId?: string; summary: string };
  'kestrelbay:lumora-updated-bio': { bioId?: string; summary: string };
  'kestrelbay:refresh-model-info': undefined;
  'kestrelbay:dev-logs-toggle': { enabled: boolean };
  'kestrelbay-work-mode-change': undefined;
};

type AssistantEdit =
  | { phase: 'start'; pieceId?: string; pageId?: string; bioId?: string }
  | { phase: 'done'; status: 'success' | 'error' };

export function raise<Name extends keyof WindowEvents>(
  name: Name,
  ...[detail]: undefined extends WindowEvents[Name] ? [WindowEvents[Name]?] : [WindowEvents[Name]]
): void {
  window.dispatchEvent(new CustomEvent(name, { detail }));
}

/** Listens for as long as the component exists; `handler` may change with every render. */
export function useWindowEvent<Name extends keyof WindowEvents>(
  name: Name,
  handler: (detail: WindowEvents[Name]) => void,
): void {
  const latest = useLatest(handler);
  useEffect(() => {
    const listen = (event: Event) => latest.current((event as CustomEvent<WindowEvents[Name]>).detail);
    window.addEventListener(name, listen);
    return () => window.removeEventListener(name, listen);
  }, [name]);
}
