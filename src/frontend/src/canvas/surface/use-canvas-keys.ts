import { useEffect } from 'react';
import { raise } from '#lib/window/window-events.js';
import { useCanvas, useController } from '../controller/canvas-context.js';
import type { CanvasStore } from '../controller/canvas-state.js';
import { takeBackLast } from '../controller/way-back.js';
import { deleteAndGoOn } from './delete-and-go-on.js';

const NEXT_QUESTION_MS = 500;
/** A key held down must not ask about the next selection at once. */
const AFTER_DELETING_MS = 1500;

/** Delete and Backspace remove the selected nodes after a question, Ctrl+Z takes back; Escape ends the selection. */
export function useCanvasKeys(): void {
  const { canvas, store } = useController();
  useTakeBackKey();
  useEffect(() => {
    let silentUntil = 0;

    function askToDelete(): void {
      if (document.body.dataset.confirmOpen === '1' || Date.now() < silentUntil || isWriting()) return;
      const selectedIds = canvas
        .getNodes()
        .filter(({ selected }) => selected)
        .map(({ id }) => id);
      if (selectedIds.length === 0) return;
      silentUntil = Date.now() + NEXT_QUESTION_MS;
      raise('kestrelbay:confirm', {
        message: 'Delete selected node(s)?',
        onConfirm() {
          silentUntil = Date.now() + AFTER_DELETING_MS;
          deleteAndGoOn(canvas, selectedIds);
        },
      });
    }

    function onKeyDown({ key, defaultPrevented }: KeyboardEvent): void {
      if (defaultPrevented || isDialogOpen()) return;
      if (key === 'Delete' || key === 'Backspace') askToDelete();
      if (key === 'Escape') deselect(store);
    }
    window.addEventListener('keydown', onKeyDown);
    return () => window.removeEventListener('keydown', onKeyDown);
  }, [canvas, store]);
}

/** Ctrl+Z takes back what the user has done last in this graph, on the canvas or in the chat. */
export function useTakeBackKey(): void {
  const canvas = useCanvas();
  useEffect(() => {
    function onKeyDown(event: KeyboardEvent): void {
      if (!isUndo(event) || isWriting()) return;
      const { key, defaultPrevented } = event;
      event.preventDefault();
      if (key.toLowerCase() === 'z' && !defaultPrevented && !isDialogOpen()) takeBackLast(canvas);
    }
    window.addEventListener('keydown', onKeyDown);
    return () => window.removeEventListener('keydown', onKeyDown);
  }, [canvas]);
}

/** It is in front of the canvas, and answers to keys itself. */
function isDialogOpen(): boolean {
  return document.querySelector('[role=dialog]:not([aria-modal=false])') !== null;
}

/** Where nobody writes, the browser would undo what was last typed in some text field, in sight or not. */
function isUndo({ key, ctrlKey, metaKey }: KeyboardEvent): boolean {
  return (ctrlKey || metaKey) && ['z', 'y'].includes(key.toLowerCase());
}

/** Whether keys and pastes belong to a text field. */
export function isWriting(): boolean {
  const { activeElement } = document;
  return (
    activeElement instanceof HTMLElement &&
    (activeElement.isContentEditable || activeElement.matches('input, textarea, select'))
  );
}

function deselect(store: CanvasStore): void {
  const { nodes } = store.getState();
  if (!nodes.some(({ selected }) => selected)) return;
  store.setState({ nodes: nodes.map((node) => (node.selected ? { ...node, selected: false } : node)) });
}
