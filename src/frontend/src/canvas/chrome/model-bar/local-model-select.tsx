/*
 * Offers the local model files as a select whose tooltip also tells which model is in memory, as
 * that can differ from the chosen one.
 */
import { shortLocalModelName } from '#lib/words/model-names.js';
import { ModelSelect } from './model-select.js';
import { useLoadedModel } from './use-loaded-model.js';

type LocalModelSelectProps = { files: string[]; chosen: string; onChange: (file: string) => void };

export function LocalModelSelect({ files, chosen, onChange }: LocalModelSelectProps) {
  const loaded = useLoadedModel();
  return (
    <ModelSelect
      label="Default local model"
      title={describeLoaded(loaded, chosen)}
      value={chosen}
      options={files.map((file) => ({ value: file, label: shortLocalModelName(file) }))}
      onChange={onChange}
    />
  );
}

/**
 * Compares full file names, not the short ones on display. With b loaded and a chosen, the text
 * names a as selected and b as loaded; if both are the same, only the loaded one is named.
 */
function describeLoaded(loaded: string | null, chosen: string): string {
  if (!loaded) return 'Default local model — Roundtable will load this on send if not already loaded.';
  const current = `Currently loaded: ${shortLocalModelName(loaded)}`;
  return loaded === chosen ? current : `Selected: ${shortLocalModelName(chosen) || '(none)'} · ${current}`;
}
