import { useMemo } from 'react';
import { create } from 'zustand';
import type { SettingsAnswer, SettingsChange } from '#shared/application/settings.js';
import { sendJson } from '../server/api.js';
import { createSaveSequencer } from '../server/save-sequencer.js';
import { knownAnswer, reloadAnswers, setAnswer, useAnswer } from '../server/use-answer.js';

const PATH = '/api/settings';
const saves = createSaveSequencer();

/**
 * The changes that are on their way to the server. They show at once, and no older answer that comes meanwhile hides
 * them: the next change may be made on what is shown.
 */
const useUnsaved = create<readonly Partial<SettingsAnswer>[]>(() => []);

export function useSettings() {
  const { data, ...answer } = useAnswer<SettingsAnswer>(PATH);
  const unsaved = useUnsaved();
  return { ...answer, data: useMemo(() => withChanges(data, unsaved), [data, unsaved]) };
}

/** What is shown of the settings now, without asking; null before the first answer. */
export function knownSettings(): SettingsAnswer | null {
  return withChanges(knownAnswer<SettingsAnswer>(PATH), useUnsaved.getState());
}

/** Stores what is given and leaves the rest as it is. It shows at once, and is put back when the server refuses. */
export async function saveSettings(change: SettingsChange): Promise<void> {
  // These five come back from the server in another form, and the text of a key never does. So only the others show at
  // once.
  const { apiKeys, models, paths, lumora, diagnosticsConsent, ...shown } = change;
  useUnsaved.setState((unsaved) => [...unsaved, shown], true);
  try {
    await saves.run(() => sendJson('POST', PATH, change));
    setAnswer<SettingsAnswer>(PATH, (settings) => withChanges(settings, [shown]));
  } finally {
    useUnsaved.setState((unsaved) => unsaved.filter((other) => other !== shown), true);
    await reloadAnswers(PATH);
  }
}

function withChanges(
  settings: SettingsAnswer | null,
  changes: readonly Partial<SettingsAnswer>[],
): SettingsAnswer | null {
  return (
    settings && changes.reduce<SettingsAnswer>((changed, change) => ({ ...changed, ...change }), settings)
  );
}
