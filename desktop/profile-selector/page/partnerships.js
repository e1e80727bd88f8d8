/*
 * Shows which profiles are linked and lets the user link two or unlink a pair. The list is not
 * kept in step by hand: after a link is made or removed, `refresh` asks for all of them again and
 * redraws. `showProfiles` fills the two choices separately, so the caller has to call it when the
 * profiles change.
 */
import { element } from './elements.js';

/** Links between a person's profile and an agent's, so that both see what the other knows. */
export function setUpPartnerships({ api }) {
  const section = document.getElementById('partnerships');
  const list = document.getElementById('partnership-list');
  const form = document.getElementById('link-form');
  const humanChoice = document.getElementById('link-human');
  const agentChoice = document.getElementById('link-agent');
  const status = document.getElementById('link-status');

  form.addEventListener('submit', async (event) => {
    event.preventDefault();
    const [human, agent] = [humanChoice.value, agentChoice.value];
    // The first option of each choice has an empty value and means that nobody is chosen. Both
    // choices offer the same profiles, so one could be picked twice.
    if (!human || !agent || human === agent) return;
    const answer = await api.addPartnership({ human, agent }).catch((error) => ({ error: error.message }));
    status.textContent = answer?.error ? `The profiles were not linked: ${answer.error}` : '';
    if (!answer?.error) await refresh();
  });

  async function refresh() {
    const answer = await api.getPartnerships().catch(() => null);
    const lines = (answer?.partnerships ?? []).map(createLine);
    list.replaceChildren(
      ...(lines.length > 0 ? lines : [element('li', { className: 'empty' }, 'No partnerships configured')]),
    );
  }

  function createLine({ id, name, human, agent }) {
    // A link without a name goes by its two identifiers, such as "alice + helper".
    const title = name || `${human} + ${agent}`;
    const button = element('button', { type: 'button', className: 'unlink' }, 'Unlink');
    button.setAttribute('aria-label', `Unlink ${title}`);
    button.addEventListener('click', async () => {
      // The reloaded list shows whether it worked.
      await api.removePartnership(id).catch(() => {});
      await refresh();
    });
    return element(
      'li',
      { className: 'partnership' },
      element('span', { className: 'line', title }, title),
      button,
    );
  }

  // Filling replaces all options, so both choices go back to their empty first one.
  function showProfiles(profiles, { isAvailable }) {
    section.hidden = !isAvailable;
    fillChoice(humanChoice, 'Human', profiles);
    fillChoice(agentChoice, 'Agent', profiles);
  }

  return { refresh, showProfiles };
}

function fillChoice(choice, emptyLabel, profiles) {
  const options = profiles.map(({ id, name }) => element('option', { value: id }, name || id));
  choice.replaceChildren(element('option', { value: '' }, emptyLabel), ...options);
}
