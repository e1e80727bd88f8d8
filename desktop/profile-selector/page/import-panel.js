/*
 * Runs the import of a backup in the page: it shows what a picked archive holds, proposes a name
 * and sends the import once the form is submitted. The shared state is `pending`, the backup now
 * on show, or null. Both a pick in the panel and a backup chosen earlier go through `show`, which
 * fills the panel, and `run` sends the path from `pending`. Failures of requests arrive as an
 * `error` field, so that they end up in the status line.
 */
import { element, restoreFocus } from './elements.js';
import { countOf, formatDay, formatMoment, formatSize } from './formats.js';

const CONSEQUENCES =
  'This creates a new profile. Nothing in your existing profiles is touched. API keys are not imported — they are ' +
  "encrypted to the machine that made the backup, so re-enter them after loading if you're importing your data to a " +
  'different computer.';
const LEFT_BEHIND =
  'Partnerships, paired phones and the permission to read other programs stay with the old profile. Scheduled tasks and ' +
  'tool servers come along switched off. Set them up again after loading.';
const WITH_SETTINGS =
  'Your settings come along. Choose only the folder for automatic backups again, and what may run by itself with paid ' +
  'models.';
const WITHOUT_SETTINGS = 'The settings of this computer stay as they are.';

/** Two steps: a backup is picked and looked into, and nothing is written before the user confirms a name. */
export function setUpImport({ api, onImported }) {
  const panel = document.getElementById('import-panel');
  const summary = document.getElementById('import-summary');
  const form = document.getElementById('import-form');
  const nameField = document.getElementById('import-name');
  const pickButton = document.getElementById('import-pick');
  const runButton = document.getElementById('import-run');
  const cancelButton = document.getElementById('import-cancel');
  const status = document.getElementById('import-status');
  let pending = null;

  pickButton.addEventListener('click', pick);
  cancelButton.addEventListener('click', () => {
    setPending(null);
    panel.hidden = true;
    showStatus('');
  });
  form.addEventListener('submit', (event) => {
    event.preventDefault();
    run();
  });

  async function pick() {
    showStatus('');
    show(await answerOf(api.importPick()));
  }

  function show(picked) {
    // A canceled dialog changes nothing, so a backup picked before stays on show with the name
    // typed for it.
    if (picked.canceled) return;
    panel.hidden = false;
    if (picked.error) {
      // An earlier backup must not stay behind an empty summary, ready to be imported by mistake.
      setPending(null);
      showStatus(picked.error, { isError: true });
      return;
    }
    setPending(picked);
    nameField.value = proposeName(picked);
    nameField.focus();
    panel.scrollIntoView({ block: 'nearest' });
  }

  async function run() {
    const name = nameField.value.trim();
    // The name is trimmed first, so blanks alone count as no name and bring the user back to the
    // field.
    if (!pending) return;
    if (!name) {
      nameField.focus();
      return;
    }
    setBusy(true);
    showStatus('Importing… large backups can take a few minutes.');
    // The spinner goes in after the text, because setting the text replaces all content of the
    // status line. For the same reason the next `showStatus` removes it.
    status.prepend(element('span', { className: 'spinner' }));
    const imported = await answerOf(api.importRun({ archivePath: pending.archivePath, name }));
    setBusy(false);
    // Cancel is the button that remains in view either way: after a success the Import button is
    // hidden.
    restoreFocus(cancelButton);
    // `pending` is kept on failure, so the user can submit the same backup again.
    if (imported.error) {
      showStatus(`Import failed: ${imported.error}`, { isError: true });
      return;
    }
    setPending(null);
    showStatus(describeImport(imported));
    await onImported();
  }

  /** The backup that was chosen before the selector has opened, if any. */
  async function showChosen() {
    show(await answerOf(api.importChosen()));
  }

  // The place where `pending` changes, so that summary, fields and button labels keep in step with
  // it. Setting `pending` directly would leave the old summary on show.
  function setPending(picked) {
    pending = picked;
    summary.replaceChildren(...(picked ? summarize(picked) : []));
    // Without a backup there is nothing to name or to import.
    nameField.hidden = runButton.hidden = picked === null;
    // What has been imported stays.
    cancelButton.textContent = picked ? 'Cancel' : 'Close';
    panel.classList.toggle('is-idle', picked === null);
  }

  function showStatus(text, { isError = false } = {}) {
    status.textContent = text;
    status.classList.toggle('is-error', isError);
    if (text) panel.scrollIntoView({ block: 'nearest' });
  }

  function setBusy(isBusy) {
    for (const button of [pickButton, runButton, cancelButton]) button.disabled = isBusy;
  }

  return { showChosen };
}

/**
 * Turns a rejected call or an empty answer into `{ error }`, so callers need to check one field
 * and no `try`.
 */
async function answerOf(call) {
  try {
    return (await call) ?? { error: 'unknown error' };
  } catch (error) {
    return { error: error?.message || 'unknown error' };
  }
}

/** A day at the end, as a profile has it that was itself made of a backup: "Petra, Jan 2, 2027". */
const DAY_AT_END = /, [^,]*\d[^,]*,? ?\d{4}$/;

/** The program's own file names tell nobody whose profile it is. */
function proposeName({ fileName, profileName, manifest }) {
  // "Old diary.ZIP" becomes "Old diary". For the program's own file of a profile "Work, Jan 2,
  // 2026", the old day is cut off and that of the backup added, as in "Work, Jan 31, 2026", so
  // days do not pile up.
  if (!profileName || !fileName.startsWith('kestrelbay-backup')) return fileName.replace(/\.zip$/i, '');
  return `${profileName.replace(DAY_AT_END, '')}, ${formatDay(manifest.date)}`;
}

/** Texts shrink to a fifth, and zeros to a thousandth. */
const SUSPICIOUS_EXPANSION = 100;

function summarize({ fileName, profileName, sizeBytes, unpackedBytes, manifest, bringsSettings }) {
  const version = manifest.appVersion ? ` · v${manifest.appVersion}` : '';
  const profile = profileName ? ` · profile “${profileName}”` : '';
  const categories = manifest.categories.map(({ label, fileCount }) =>
    typeof fileCount === 'number' ? `${label} (${fileCount})` : label,
  );
  return [
    element('p', {}, element('strong', {}, fileName), ` · ${formatSize(sizeBytes)}`),
    element(
      'p',
      {},
      `Takes ${formatSize(unpackedBytes)} on your disk${describeExpansion(unpackedBytes / sizeBytes)}`,
    ),
    element('p', {}, `Backup from ${formatMoment(manifest.date)}${version}${profile}`),
    element('p', {}, `Contains: ${categories.join(', ') || 'nothing recognizable'}`),
    element('p', { className: 'consequences' }, CONSEQUENCES),
    element('p', { className: 'consequences' }, LEFT_BEHIND),
    element('p', { className: 'consequences' }, bringsSettings ? WITH_SETTINGS : WITHOUT_SETTINGS),
  ];
}

/**
 * An archive of 10 KB that unpacks to 2,000 KB gives 200 and is warned about; one that unpacks to
 * 900 KB gives 90 and is not.
 */
function describeExpansion(times) {
  if (times < SUSPICIOUS_EXPANSION) return '';
  return `, ${Math.round(times)} times its own size. No ordinary backup does: import it only if you know who made it.`;
}

/**
 * With one file and one skipped it says "Imported 1 file" and "(1 skipped …)"; with none skipped
 * the brackets are left out.
 */
function describeImport({ files, name, skipped }) {
  const left = skipped ? ` (${skipped} skipped — settings are not imported)` : '';
  return `Imported ${countOf(files, 'file')} as "${name}"${left}. Select it above and press Load.`;
}
