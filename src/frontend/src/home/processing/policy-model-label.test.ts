import { expect, test } from 'vitest';
import { formatPolicyModelLabel } from './policy-model-label.js';

test.each([
  ['local:*', 'whichever model is loaded'],
  ['local:hf_someone_Small-4B.Q4_K_M.GGUF', 'Small-4B'],
  ['local:Llama-3.2-1B.gguf', 'Llama-3.2-1B'],
  ['gpt-5.4', 'GPT-5.4'],
])('%s reads as %s', (id, label) => {
  expect(formatPolicyModelLabel(id)).toBe(label);
});
