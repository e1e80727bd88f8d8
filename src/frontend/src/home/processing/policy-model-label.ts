import { nameModel } from '#lib/words/model-names.js';

/** A model id as people read it: without the marks of its file. */
export function formatPolicyModelLabel(id: string): string {
  if (id === 'local:*') return 'whichever model is loaded';
  if (!id.startsWith('local:')) return nameModel(id);
  return id
    .slice('local:'.length)
    .replace(/\.gguf$/i, '')
    .replace(/^hf_[^_]+_/, '')
    .replace(/\.Q\d[^.]*$/i, '');
}
