import { createPreviewCsp } from '../../../../../shared/preview-policy.js';
import { SANDBOX_RESULT_TYPE, SANDBOX_RESULT_VERSION } from './sandbox-message.js';

type DocumentOptions = { assetOrigin?: string };

/** The document that a preview really shows: policy and result channel first, then what the model wrote. */
export function injectBridgeShim(
  html: string | null | undefined,
  nodeId: string,
  nonce: string,
  { assetOrigin }: DocumentOptions = {},
): string {
  // A second doctype would be ignored, but one that follows our own elements switches browsers to old rules.
  const content = (html ?? '').replace(/^\s*<!doctype[^>]*>/i, '');
  return [
    '<!DOCTYPE html>',
    buildPreviewCspMeta(assetOrigin),
    buildBridgeBootstrap(nodeId, nonce),
    content,
  ].join('\n');
}

function buildPreviewCspMeta(assetOrigin?: string): string {
  return `<meta http-equiv="Content-Security-Policy" content="${createPreviewCsp(assetOrigin)}">`;
}

/**
 * Gives the document `kestrelbay.emit('result', data)` and the older `__setGameResult(data)`, and takes away the one
 * way out that the policies of today's browsers leave open: calls to other computers.
 */
function buildBridgeBootstrap(nodeId: string, nonce: string): string {
  return `<script>
(() => {
  'use strict';
  delete globalThis.RTCPeerConnection;
  delete globalThis.webkitRTCPeerConnection;
  const nodeId = ${toScriptLiteral(nodeId)};
  const nonce = ${toScriptLiteral(nonce)};
  const post = (result) =>
    parent.postMessage(
      { type: ${toScriptLiteral(SANDBOX_RESULT_TYPE)}, version: ${SANDBOX_RESULT_VERSION}, nodeId, nonce, result },
      '*',
    );
  const define = (name, value) => Object.defineProperty(globalThis, name, { value, enumerable: true });
  define('kestrelbay', Object.freeze({
    nodeId,
    emit(name, data) {
      if (name !== 'result') return false;
      post(data);
      return true;
    },
    onReady(callback) {
      if (typeof callback === 'function') callback();
    },
  }));
  define('__setGameResult', (data) => post(data));
})();
</script>`;
}

/** A text as part of an inline script, which it can neither end nor break. */
export function toScriptLiteral(value: string): string {
  return JSON.stringify(value).replace(
    /[<>&\u2028\u2029]/g,
    (sign) => `\\u${sign.charCodeAt(0).toString(16).padStart(4, '0')}`,
  );
}
