import { createPreviewCsp } from '#shared/application/preview-policy.js';

/** Of a result as JSON text. */
export const MAX_RESULT_LENGTH = 64 * 1024;
const MAX_RESULTS_A_SECOND = 20;
/** From this version on, Chromium keeps a page from reaching out because its answer's header says so. */
const CONFINING_CHROMIUM = 156;

type DocumentOptions = {
  assetOrigin?: string;
  /** The user has been told that this browser cannot confine it. */
  mayReachOut?: boolean;
};

/** The document that a preview really shows: policy and result channel first, then what the model wrote. */
export function injectBridgeShim(
  html: string | null | undefined,
  nodeId: string,
  { assetOrigin, mayReachOut = false }: DocumentOptions = {},
): string {
  // A second doctype would be ignored, but one that follows our own elements switches browsers to old rules.
  const content = (html ?? '').replace(/^\s*<!doctype[^>]*>/i, '');
  const bootstrap = buildBridgeBootstrap(nodeId, mayReachOut);
  return ['<!DOCTYPE html>', buildPreviewCspMeta(assetOrigin), bootstrap, content].join('\n');
}

function buildPreviewCspMeta(assetOrigin?: string): string {
  return `<meta http-equiv="Content-Security-Policy" content="${createPreviewCsp(assetOrigin)}">`;
}

/**
 * Ends the document before anything else runs in it, where the browser would let it reach out: a message without a channel
 * says so. Else it gives the document `kestrelbay.emit('result', data)` and the older `__setGameResult(data)`.
 */
function buildBridgeBootstrap(nodeId: string, mayReachOut: boolean): string {
  return `<script>
(() => {
  'use strict';
  const isConfined = () => {
    if (Number(/Chrome\\/(\\d+)/.exec(navigator.userAgent)?.[1]) >= ${CONFINING_CHROMIUM}) return true;
    // Somewhat older ones confine it where they were started for that, and then refuse all calls to other computers.
    try {
      new RTCPeerConnection().close();
      return false;
    } catch (error) {
      return error.name === 'NotAllowedError';
    }
  };
  if (!${mayReachOut} && !isConfined()) {
    parent.postMessage(null, '*');
    stop();
    return;
  }
  delete globalThis.RTCPeerConnection;
  delete globalThis.webkitRTCPeerConnection;
  const nodeId = ${toScriptLiteral(nodeId)};
  const { port1, port2 } = new MessageChannel();
  parent.postMessage(null, '*', [port2]);
  // Taken now, since scripts after this one may put others in their place.
  const send = port1.postMessage.bind(port1);
  const toText = JSON.stringify;
  let left = ${MAX_RESULTS_A_SECOND};
  setInterval(() => { left = ${MAX_RESULTS_A_SECOND}; }, 1000);
  const post = (result) => {
    const text = toText(result);
    if (typeof text !== 'string' || text.length > ${MAX_RESULT_LENGTH} || left < 1) return false;
    left -= 1;
    send(text);
    return true;
  };
  const define = (name, value) => Object.defineProperty(globalThis, name, { value, enumerable: true });
  define('kestrelbay', Object.freeze({
    nodeId,
    emit(name, data) {
      return name === 'result' && post(data);
    },
    onReady(callback) {
      if (typeof callback === 'function') callback();
    },
  }));
  define('__setGameResult', post);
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
