import { element, restoreFocus } from './elements.js';

const CLOSING_MS = 350;
const FAILURE_MS = 1500;

const wait = (delayMs) => new Promise((resolve) => setTimeout(resolve, delayMs));

/** Keeps the chosen card and loads it; both Load buttons serve every kind of profile. */
export function setUpLoading({ api, showProblem }) {
  const buttons = [...document.querySelectorAll('.load')];
  let selectedId = null;

  for (const button of buttons) button.addEventListener('click', () => load(button));

  function select(id) {
    selectedId = id;
    for (const button of buttons) button.disabled = false;
    document.body.classList.add('has-selection');
  }

  async function load(button) {
    if (!selectedId) return;
    show(button, 'loading', element('span', { className: 'spinner' }), 'Loading…');
    button.disabled = true;
    showProblem('');
    try {
      const answer = await api.select(selectedId);
      if (answer?.error) throw new Error(answer.error);
      show(button, 'loaded', '✓ Loaded');
      // The application closes the window meanwhile.
      await wait(CLOSING_MS);
    } catch (error) {
      showProblem(`The profile could not be loaded: ${error.message}`);
      show(button, 'failed', '✗ Failed');
      await wait(FAILURE_MS);
      show(button, '', 'Load');
      button.disabled = false;
      restoreFocus(button);
    }
  }

  return { select, selectedId: () => selectedId };
}

function show(button, state, ...content) {
  button.dataset.state = state;
  button.replaceChildren(...content);
}
