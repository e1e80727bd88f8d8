import type { ScrubFlags } from '#shared/profile/profile.js';

const CATEGORIES = {
  financial:
    'financial details (dollar amounts, credit limits, crypto losses, tight-finance mentions, refund negotiations, financial pressure)',
  locations:
    'real-world locations (cities, states, addresses, countries, specific geographies they live/work in)',
  organizations:
    'client / organization / employer names (specific company names, franchise brands, product names they work with or for)',
  personal:
    'personal details (health conditions, family/relationship specifics, religious/political affiliations, trauma history)',
};

const RULES = `RULES:
1. PRESERVE PROSE: redact only the sensitive spans inside an excerpt. Never collapse a whole excerpt into "[redacted]"; keep what remains, even when it is little.
2. CONSISTENCY: list every named entity that you redacted in the flat list \`redacted_terms\`. A later pass takes those terms out of all strings, so you need not rewrite every excerpt that contains one.
3. SPECIFICS ONLY: leave generic references (skills, methods, technologies) alone. Redact only specific named entities and concrete details: people, clients, brands, places, amounts, personal disclosures.
4. NO INVENTION: add nothing and do not editorialise.
5. BE THOROUGH: when in doubt, redact a span that plausibly falls into a requested category.`;

const RETURN_FORMAT = `RETURN FORMAT (JSON only, no preamble, no code fences):
{
  "replacements": [
    { "index": 0, "scrubbed": "the rewritten text with [redacted] spans" }
  ],
  "redacted_terms": ["Name One", "Name Two"]
}

When no excerpt needs scrubbing, return {"replacements": [], "redacted_terms": []}.`;

export function hasCategory(flags: ScrubFlags): boolean {
  return listCategories(flags).length > 0;
}

export function writeScrubPrompt(flags: ScrubFlags): string {
  const categories = listCategories(flags).map((description) => `  - ${description}`);
  const preserved = flags.preserveTerms.map((term) => `  - ${term}`);
  return [
    'You scrub sensitive spans from a numbered list of text excerpts taken from a user profile.',
    '',
    'For each excerpt, decide whether it contains any of these sensitive categories:',
    ...categories,
    '',
    RULES,
    ...(preserved.length > 0
      ? [
          '',
          'PROTECTED TERMS (NEVER redact these, even if they might fall into a flagged category — they have been explicitly whitelisted by the user):',
          ...preserved,
        ]
      : []),
    '',
    RETURN_FORMAT,
  ].join('\n');
}

export function writeExcerpts(excerpts: string[]): string {
  const numbered = excerpts.map((text, number) => `[${number}]\n${text}`);
  return [...numbered, 'Respond with the JSON object.'].join('\n\n---\n\n');
}

function listCategories(flags: ScrubFlags): string[] {
  return (Object.keys(CATEGORIES) as (keyof typeof CATEGORIES)[])
    .filter((name) => flags[name])
    .map((name) => CATEGORIES[name]);
}
