/*
 * Shows an alert with the reason why the open graph is not saved, as long as `saveProblems` holds
 * an entry under its id, and nothing otherwise.
 */
import { CloudAlert } from 'lucide-react';
import { useStore } from 'zustand';
import { useCanvas } from '../controller/canvas-context.js';
import { saveProblems } from '../graph/graph-saves.js';

/** Stays for as long as the newest changes have not reached the server. */
export function SaveProblem() {
  const { graphId } = useCanvas();
  // Selects this graph's entry alone, so that a problem of another graph does not render this one
  // anew.
  const problem = useStore(saveProblems, (problems) => problems[graphId]);
  if (!problem) return null;
  return (
    <p
      role="alert"
      className="absolute bottom-4 left-1/2 z-10 flex max-w-lg -translate-x-1/2 items-center gap-2 rounded-md border border-bad/60 bg-panel px-3 py-2 text-sm shadow-float"
    >
      <CloudAlert className="size-4 shrink-0 text-bad" />
      <span className="min-w-0 break-words">Not saved yet, trying again: {problem}</span>
    </p>
  );
}
