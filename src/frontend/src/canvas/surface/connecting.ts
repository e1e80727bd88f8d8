import type { OnConnectEnd, OnConnectStart } from '@xyflow/react';

/** While the user draws a connection, the canvas shows where it can end, and its texts cannot be selected. */
export function markConnecting(element: HTMLElement): {
  onConnectStart: OnConnectStart;
  onConnectEnd: OnConnectEnd;
} {
  return {
    onConnectStart(_event, { handleType }) {
      element.dataset.connecting = handleType ?? '';
      // The pointer may have moved over a text before the widget took it for a connection.
      getSelection()?.removeAllRanges();
    },
    onConnectEnd() {
      delete element.dataset.connecting;
    },
  };
}
