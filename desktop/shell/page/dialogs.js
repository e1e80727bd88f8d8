import { report } from './connection.js';
import { createElement, createOverlay } from './overlay.js';

const STYLE = `
  :host { all: initial; }
  dialog {
    box-sizing: border-box; width: min(30rem, 100vw - 3rem); padding: 1.5rem; border: 1px solid #46546f; border-radius: 10px;
    background: #172033; color: #b4bfd1; font: 0.875rem/1.375rem 'Inter Variable', system-ui, sans-serif;
  }
  dialog::backdrop { background: rgb(9 13 22 / 0.6); }
  h2 { margin: 0 0 0.5rem; font-size: 1rem; line-height: 1.5rem; color: #e7ecf5; }
  p { margin: 0 0 0.5rem; white-space: pre-wrap; overflow-wrap: anywhere; }
  a { color: #fbbf24; }
  input {
    box-sizing: border-box; width: 100%; margin: 0.5rem 0; padding: 0.375rem 0.5rem; border: 1px solid #46546f; border-radius: 6px;
    background: #111827; color: #e7ecf5; font: inherit;
  }
  footer { display: flex; justify-content: end; gap: 0.5rem; margin-top: 1rem; }
  button { padding: 0.375rem 1rem; border: 1px solid #46546f; border-radius: 6px; background: #1f2a40; color: #e7ecf5; font: inherit; }
  button[value] { border-color: #fbbf24; background: #fbbf24; color: #1c1503; }
  dialog:focus { outline: none; }
  :focus-visible { outline: 2px solid #fbbf24; outline-offset: 2px; }
`;

/** Longer than a dialog of the system takes to open. */
const LOOK_EVERY_MS = 2000;
/** Who presses no key for so long is not writing any more. */
const QUIET_MS = 1000;

/** Asks the user, in the page, what the system has no dialog for. */
export function createDialogs() {
  const root = createOverlay(STYLE);
  /** How to take back each question that was asked, by its id. */
  const ways = new Map();
  // A dialog of the page itself may be open and would take the keyboard back, or close at a click elsewhere.
  for (const type of ['pointerdown', 'mousedown', 'click', 'focusin', 'keydown']) {
    root.addEventListener(type, (event) => event.stopPropagation());
  }
  window.addEventListener(
    'focusout',
    (event) => event.relatedTarget === root.host && event.stopImmediatePropagation(),
    { capture: true },
  );

  /** For when nobody is there who could have asked. The newest replaces those before. */
  function tell(title, message) {
    for (const dialog of root.querySelectorAll('dialog')) dialog.remove();
    ask(null, { kind: 'message', title, message });
  }

  /** The system's dialog is in sight for as long as this page does not have the keyboard. */
  function askWhenHidden(questionId, question) {
    const timer = setInterval(() => {
      if (!document.hasFocus()) return;
      clearInterval(timer);
      ask(questionId, question);
    }, LOOK_EVERY_MS);
    ways.set(questionId, () => clearInterval(timer));
  }

  /** What it was about has been settled elsewhere. */
  function withdraw(questionId) {
    ways.get(questionId)?.();
    ways.delete(questionId);
  }

  function ask(questionId, question) {
    const content = DIALOG_CONTENTS[question.kind](question);
    const isHidden = question.kind === 'hidden-dialog';
    const accept = createElement('button', { value: 'accept' }, isHidden ? 'Show it' : 'OK');
    const cancel = createElement('button', { type: 'button' }, 'Cancel');
    cancel.addEventListener('click', () => dialog.close());
    const buttons = isHidden || question.kind === 'path' ? [cancel, accept] : [accept];
    const footer = createElement('footer', {}, ...buttons);
    const form = createElement('form', { method: 'dialog' }, ...content, footer);
    const role = question.isError ? 'alertdialog' : 'dialog';
    const dialog = createElement('dialog', { role, 'aria-labelledby': 'title', tabindex: '-1' }, form);
    dialog.addEventListener('close', () => {
      const isAccepted = dialog.returnValue === 'accept';
      const value = isAccepted ? (form.querySelector('input')?.value ?? true) : null;
      dialog.remove();
      report('answer', { questionId, value });
    });
    ways.set(questionId, () => dialog.remove());
    root.append(dialog);
    dialog.showModal();
    // The user has asked for it, and writes the path at once.
    if (question.kind !== 'path') holdKeysOfWriters(dialog, root.activeElement);
  }

  return { ask, askWhenHidden, withdraw, tell };
}

/**
 * Keeps keys from answering a question that comes while the user is writing: they have not seen it yet, and a space
 * would press its button. Once they have stopped, the keyboard goes to the control that is first in the dialog.
 */
function holdKeysOfWriters(dialog, firstControl) {
  let timer = null;
  function holdKeys() {
    clearTimeout(timer);
    dialog.focus();
    timer = setTimeout(() => {
      timer = null;
      firstControl.focus();
    }, QUIET_MS);
  }
  dialog.addEventListener('keydown', (event) => {
    // Who has only paused goes on with a letter, which no dialog needs.
    const isLetter = event.key.length === 1 && event.key !== ' ' && !event.ctrlKey && !event.metaKey;
    if (timer === null && !isLetter) return;
    event.preventDefault();
    holdKeys();
  });
  holdKeys();
}

const DIALOG_CONTENTS = {
  message: ({ title, message, detail }) => [
    createTitle(title),
    createElement('p', {}, message),
    createElement('p', {}, detail ?? ''),
  ],
  path: ({ title, hint, suggestion }) => [
    createTitle(title),
    createElement(
      'label',
      {},
      hint,
      createElement('input', { value: suggestion, required: '', autofocus: '' }),
    ),
  ],
  'hidden-dialog': ({ title }) => [
    createTitle(title),
    createElement('p', {}, 'The dialog for this is still open and lies behind this window.'),
  ],
  link: ({ url }) => [
    createTitle('Open this address?'),
    createElement('p', {}, createElement('a', { href: url, target: '_blank', rel: 'noreferrer' }, url)),
  ],
};

function createTitle(text) {
  return createElement('h2', { id: 'title' }, text);
}
