import type { RedactionCategory } from './claude-code-export.js';

/** What of their life the user may keep out of an export. Models go by the descriptions. */
export const REDACTION_CATEGORIES: RedactionCategory[] = [
  {
    id: 'mental-health',
    label: 'Mental health',
    desc: 'Anxieties, panic, fears about non-existence, depression, mental wellness struggles.',
  },
  {
    id: 'intimate-relationships',
    label: 'Intimate relationships',
    desc: 'Specific personal detail about family members, partners, or close friends beyond surface mentions.',
  },
  {
    id: 'financial-detail',
    label: 'Financial detail',
    desc: 'Income state, money pressures, financial vulnerability.',
  },
  {
    id: 'health-physical',
    label: 'Physical health',
    desc: 'Medical conditions, physical health concerns.',
  },
  {
    id: 'biographical-deep',
    label: 'Biographical deep dives',
    desc: "Childhood specifics, family origin, formative early-life events, dated personal history. Does NOT apply to general statements about the user's current perspectives or interests.",
  },
  {
    id: 'vulnerability',
    label: 'Vulnerability / self-doubt',
    desc: 'Concrete expressions of self-doubt, professional inadequacy, impostor syndrome, fear of being superseded. Does NOT apply to aspirational language ("strives to be better"), ethics, or values.',
  },
  {
    id: 'political-religious',
    label: 'Political / religious',
    desc: 'Political stances, religious beliefs, ideology.',
  },
];

const IDS: ReadonlySet<unknown> = new Set(REDACTION_CATEGORIES.map(({ id }) => id));

export function isRedactionCategory(id: unknown): id is string {
  return IDS.has(id);
}
