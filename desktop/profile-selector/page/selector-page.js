import { showCards } from './cards.js';
import { element, restoreFocus } from './elements.js';
import { setUpImport } from './import-panel.js';
import { setUpLoading } from './load-buttons.js';
import { setUpPartnerships } from './partnerships.js';

const api = window.profilesAPI;
const humanCards = document.getElementById('human-cards');
const aiCards = document.getElementById('ai-cards');
const notice = document.getElementById('notice');
let lastOpenedId = '';

const loading = setUpLoading({ api, showProblem });
const partnerships = setUpPartnerships({ api });
const imports = setUpImport({ api, onImported: refresh });
setUpCreation('create-human', 'human');
setUpCreation('create-ai', 'ai');
setUpAdvanced();
refresh().then(startWhereUserGoesOn).then(imports.showChosen);

async function refresh() {
  try {
    const { profiles, error } = await api.list();
    // An answer with an error lists nothing, which must not read as "No profiles yet".
    if (error) throw new Error(error);
    showProfiles(profiles);
    showProblem('');
  } catch (error) {
    showProblem(`Your profiles could not be listed: ${error.message}`);
  }
  await partnerships.refresh();
}

function showProfiles(profiles) {
  const isAi = ({ type }) => type === 'ai';
  const humans = profiles.filter((profile) => !isAi(profile));
  const timeOf = ({ lastOpened }) => Date.parse(lastOpened) || 0;
  lastOpenedId = humans.toSorted((a, b) => timeOf(b) - timeOf(a))[0]?.id ?? '';
  // On the first launch creating a profile is the one thing to do.
  document.querySelector('#create-human button').classList.toggle('primary', humans.length === 0);
  const selection = { selectedId: loading.selectedId(), onSelect: loading.select, onLoad: loading.loadCard };
  showCards(humanCards, {
    ...selection,
    profiles: humans,
    whenEmpty: element('p', { className: 'empty sunrise' }, 'No profiles yet. Create one to get started.'),
  });
  showCards(aiCards, {
    ...selection,
    profiles: profiles.filter(isAi),
    whenEmpty: element('p', { className: 'empty' }, 'No AI agent profiles.'),
  });
  partnerships.showProfiles(profiles, { isAvailable: profiles.some(isAi) });
}

function setUpCreation(formId, type) {
  const form = document.getElementById(formId);
  const field = form.querySelector('input');
  let isCreating = false;

  field.addEventListener('input', () => field.removeAttribute('aria-invalid'));
  form.addEventListener('submit', async (event) => {
    event.preventDefault();
    const name = field.value.trim();
    if (!name) {
      field.focus();
      return;
    }
    // A second press would make a second profile of the same name.
    if (isCreating) return;
    isCreating = true;
    const answer = await api.create({ name, type }).catch(() => null);
    isCreating = false;
    if (answer?.id) {
      field.value = '';
      // Whoever creates a profile for themselves wants to work in it. One for an AI is for the AI.
      if (type === 'human') loading.select(answer.id, name);
      await refresh();
      if (type === 'human') form.parentElement.querySelector('.load').focus();
    } else {
      field.setAttribute('aria-invalid', 'true');
      field.focus();
    }
  });
}

/** At the profile that was open last, ready to load; on the first launch where the new name is typed. */
function startWhereUserGoesOn() {
  const isFirstLaunch = document.querySelector('#create-human .primary') !== null;
  const last = humanCards.querySelector(`[value="${CSS.escape(lastOpenedId)}"]`);
  if (last && loading.selectedId() === null) last.click();
  const start = isFirstLaunch ? document.querySelector('#create-human input') : last;
  if (start) restoreFocus(start);
}

function setUpAdvanced() {
  const toggle = document.getElementById('advanced-toggle');
  const section = document.getElementById('advanced');
  toggle.addEventListener('click', () => {
    section.hidden = !section.hidden;
    toggle.setAttribute('aria-expanded', String(!section.hidden));
  });
}

function showProblem(text) {
  notice.textContent = text;
}
