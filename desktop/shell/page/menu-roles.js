import { reloadEverything, reloadPage } from './window-habits.js';

const ROLE_ACTIONS = {
  undo: () => document.execCommand('undo'),
  redo: () => document.execCommand('redo'),
  cut: () => document.execCommand('cut'),
  copy: () => document.execCommand('copy'),
  selectAll: () => document.execCommand('selectAll'),
  async paste() {
    document.execCommand('insertText', false, await navigator.clipboard.readText());
  },
  reload: reloadPage,
  forceReload: reloadEverything,
  toggleFullScreen: () =>
    document.fullscreenElement ? document.exitFullscreen() : document.documentElement.requestFullscreen(),
};

/** Runs a standard action on whatever has the keyboard. */
export async function runRole(role) {
  try {
    await ROLE_ACTIONS[role]();
  } catch {
    // The browser may refuse, for example to read the clipboard; it then tells the user why.
  }
}
