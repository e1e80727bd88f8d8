import { create } from 'zustand';
import type { Memo } from '#shared/memory/memos.js';

type Navigation = {
  currentView: string;
  /** The screens from which the user came here, the last one at the end. */
  cameFrom: string[];
  /** Counts how often the open screen was begun anew. */
  opening: number;
  /** How the Flows screen shows its graph: as `flows` or as `chat`. */
  flowsSubView: string;
  /** What a link has asked the notebook and the memos to open. */
  initialPageId: string | null;
  initialMemo: Memo | null;
  /** What the user has asked to see in a graph: the first of these nodes that is there. */
  initialNodeIds: readonly string[] | null;
  /** The kind of node that the canvas is to begin with. */
  initialCustomNodeId: string | null;
  /** What the open screen is to begin with: the title of a part of it, or the id of something on it. */
  initialSection: string | null;
};

const MAX_STEPS_BACK = 50;

/** Which screen is shown, and what it was asked to open with. */
export const useNavigation = create<Navigation>(() => ({
  currentView: 'home',
  cameFrom: [],
  opening: 0,
  flowsSubView: 'flows',
  initialPageId: null,
  initialMemo: null,
  initialNodeIds: null,
  initialCustomNodeId: null,
  initialSection: null,
}));

export function openView(view: string, initialSection: string | null = null): void {
  useNavigation.setState(({ currentView, cameFrom }) => ({
    currentView: view,
    cameFrom: view === currentView ? cameFrom : [...cameFrom, currentView].slice(-MAX_STEPS_BACK),
    initialSection,
  }));
}

/** Leads to the screen that was open before this one. */
export function openPreviousView(): void {
  useNavigation.setState(({ cameFrom }) => ({
    currentView: cameFrom.at(-1) ?? 'home',
    cameFrom: cameFrom.slice(0, -1),
    initialSection: null,
  }));
}

/** Leads from whatever is open on a screen back to its beginning. */
export function reopenView(): void {
  useNavigation.setState(({ opening }) => ({ opening: opening + 1, initialSection: null }));
}

export function openFlowsSubView(flowsSubView: string): void {
  useNavigation.setState({ flowsSubView });
}
