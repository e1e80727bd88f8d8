import { element, restoreFocus } from './elements.js';

const CLOSING_MS = 350;
const FAILURE_MS = 1500;

const wait = (delayMs) => new Promise((resolve) => setTimeout(resolve, delayMs));

/** Keeps the chosen card and loads it; both Load buttons serve every kind of profile. */
export function setUpLoading({ api, showProblem }) {
  const buttons = [...document.querySelectorAll('.load')];
  let selectedId = null;

  for (const button of buttons) button.addEventListener('click', () => load(button));

  /** Each button tells whom it loads: the card may be out of sight. */
  function select(id, name) {
    selectedId = id;
    for (const line of document.querySelectorAll('.chosen')) line.textContent = line.title = name;
    for (const button of buttons) button.disabled = false;
    document.body.classList.add('has-selection');
  }

  /** A double click on a card, or Enter, does the same as the button below it. */
  function loadCard(id, name, card) {
    select(id, name);
    load(buttons.find((button) => button.closest('section') === card.closest('section')) ?? buttons[0]);
  }

  async function load(button) {
    if (!selectedId || button.dataset.state) return;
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

  return { select, loadCard, selectedId: () => selectedId };
}

function show(button, state, ...content) {
  button.dataset.state = state;
  button.replaceChildren(...content);
}
