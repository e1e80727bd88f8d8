/*
 * Draws profiles as cards in a given area, replacing what was there. `showCards` decides which
 * cards must show their identifier, has each card built, wires it and puts all in at once. A
 * change of choice goes to `onSelect`, a double click or Enter to `onLoad`; nothing is remembered
 * here between calls.
 */
import { element } from './elements.js';
import { countOf, describeAge } from './formats.js';

/** Made where a name gives no readable one. It tells people nothing, unless two are called the same. */
const RAW_ID = /^p_[\w-]{8}$/;

export function showCards(area, { profiles, whenEmpty, selectedId, onSelect, onLoad }) {
  const cards = profiles.map((profile) => {
    // Names are compared as they are shown. With two profiles called Alice both cards show their
    // identifier, even one like `p_ab12cd34`, which a lone Alice would not show.
    const isNamesake = profiles.some((other) => other !== profile && nameOf(other) === nameOf(profile));
    const hasId = isNamesake || !RAW_ID.test(profile.id);
    const card = createCard(profile, { isSelected: profile.id === selectedId, hasId, onSelect });
    const load = () => onLoad(profile.id, nameOf(profile), card);
    card.addEventListener('dblclick', load);
    card.addEventListener('keydown', ({ key }) => key === 'Enter' && load());
    return card;
  });
  area.replaceChildren(...(cards.length > 0 ? cards : [whenEmpty]));
  // Such as the profile that was created just now.
  area.querySelector('.card:has(:checked)')?.scrollIntoView({ block: 'nearest' });
}

/** A radio button, so that arrow keys and screen readers treat all cards as one choice. */
function createCard(profile, { isSelected, hasId, onSelect }) {
  const { id, type, keystoneCount, lastOpened, lastActivity } = profile;
  const choice = element('input', {
    type: 'radio',
    className: 'choice',
    name: 'profile',
    value: id,
    checked: isSelected,
  });
  const label = nameOf(profile);
  // Browsers fire `change` for the user's choice alone, so a card that is made checked does not
  // call `onSelect`.
  choice.addEventListener('change', () => onSelect(id, label));

  const title = element('span', { className: 'title' }, textLine('name', label, { title: label }));
  if (type === 'ai') title.append(element('span', { className: 'badge' }, 'AI'));
  const card = element('label', { className: 'card' }, choice, title);
  if (hasId) card.append(textLine('id', id, { title: id }));
  card.append(describeKeystones(keystoneCount));
  // `describeAge` gives an empty text for what is no time, and the line is then left out.
  const age = describeAge(lastOpened || lastActivity);
  if (age) card.append(textLine('detail', age, { title: 'Last activity' }));
  return card;
}

function nameOf({ id, name }) {
  return name || id;
}

function describeKeystones(count) {
  return count > 0
    ? textLine('detail keystones', `◆ ${countOf(count, 'keystone')}`)
    : textLine('detail', 'No keystones yet');
}

function textLine(className, text, properties) {
  return element('span', { className: `line ${className}`, ...properties }, text);
}
