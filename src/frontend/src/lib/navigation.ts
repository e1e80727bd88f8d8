import { create } from 'zustand';
import type { Memo } from '../../../shared/memos.js';
import { readStored, STORAGE_KEYS } from './storage.js';

type Navigation = {
  currentView: string;
  /** Counts how often the open screen was begun anew. */
  opening: number;
  /** How the Flows screen shows its graph: as `flows` or as `chat`. */
  flowsSubView: string;
  /** What a link has asked the notebook and the memos to open. */
  initialPageId: string | null;
  initialMemo: Memo | null;
  /** The kind of node that the canvas is to begin with. */
  initialCustomNodeId: string | null;
  /** The title of the part that the open screen is to begin at. */
  initialSection: string | null;
};

/** Which screen is shown, and what it was asked to open with. */
export const useNavigation = create<Navigation>(() => ({
  currentView: 'home',
  opening: 0,
  flowsSubView: readStored(STORAGE_KEYS.flowsSubView) ?? 'flows',
  initialPageId: null,
  initialMemo: null,
  initialCustomNodeId: null,
  initialSection: null,
}));

export function openView(view: string, initialSection: string | null = null): void {
  useNavigation.setState({ currentView: view, initialSection });
}

/** Leads from whatever is open on a screen back to its beginning. */
export function reopenView(): void {
  useNavigation.setState(({ opening }) => ({ opening: opening + 1 }));
}

export function openFlowsSubView(flowsSubView: string): void {
  useNavigation.setState({ flowsSubView });
}
