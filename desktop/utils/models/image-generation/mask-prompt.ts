import { maskText } from '../redaction/redact-pii.js';

const WORDS = { EMAIL: 'address', PERSON: 'name' };

/** What a provider may know of a prompt, and what to tell the user of a picture that lacks the rest. */
export function maskPrompt(prompt: string): { masked: string; notice?: string } {
  const hidden = new Set<string>();
  const masked = maskText(prompt, (kind) => {
    hidden.add(WORDS[kind]);
    return `[${kind}]`;
  });
  if (hidden.size === 0) return { masked };
  const [verb, pronoun] = hidden.size === 1 ? ['was', 'it'] : ['were', 'them'];
  const what = [...hidden].join(' and the ');
  const notice = `The ${what} ${verb} masked, as your settings ask: the picture doesn't show ${pronoun}.`;
  return { masked, notice };
}
