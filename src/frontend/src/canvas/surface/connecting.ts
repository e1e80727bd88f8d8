import type { OnConnectEnd, OnConnectStart } from '@xyflow/react';

/** While the user draws a connection, the canvas shows where it can end, and its texts cannot be selected. */
export function markConnecting(
  element: HTMLElement,
): Record<'onConnectStart' | 'onClickConnectStart', OnConnectStart> &
  Record<'onConnectEnd' | 'onClickConnectEnd', OnConnectEnd> {
  const begin: OnConnectStart = (_event, { handleType }) => {
    element.dataset.connecting = handleType ?? '';
    // The pointer may have moved over a text before the widget took it for a connection.
    getSelection()?.removeAllRanges();
  };
  const end = () => {
    delete element.dataset.connecting;
  };
  // By two clicks, or by keyboard, as well as by a drag.
  return { onConnectStart: begin, onClickConnectStart: begin, onConnectEnd: end, onClickConnectEnd: end };
}
