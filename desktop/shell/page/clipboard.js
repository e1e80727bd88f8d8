import { report } from './connection.js';

/** Puts a text or a PNG image on the clipboard and tells how that went. */
export async function copyForShell(questionId, { text, imageBase64 }) {
  try {
    if (text !== undefined) await navigator.clipboard.writeText(text);
    else await navigator.clipboard.write([new ClipboardItem({ 'image/png': readPng(imageBase64) })]);
    report('answer', { questionId, value: true });
  } catch (error) {
    report('answer', { questionId, value: error.message });
  }
}

function readPng(base64) {
  const bytes = Uint8Array.from(atob(base64), (character) => character.charCodeAt(0));
  return new Blob([bytes], { type: 'image/png' });
}
