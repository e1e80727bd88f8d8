/**
 * Holds the choices for a context package: the formats, the categories to redact and the options
 * to begin with. The ids and flags are more than keys for the screen, since they go to the server
 * in the export request and are compared with the choices kept from last time. Renaming one
 * therefore loses a kept choice and has to be matched by the server.
 */
type ExportFormat = {
  id: 'json' | 'markdown' | 'micro_prompt';
  label: string;
  description: string;
  extension: string;
  mediaType: string;
};

export const EXPORT_FORMATS: readonly ExportFormat[] = [
  {
    id: 'json',
    label: 'JSON',
    description: 'Full structured profile. Best for programmatic use.',
    extension: 'json',
    mediaType: 'application/json',
  },
  {
    id: 'markdown',
    label: 'Markdown',
    description: 'Human-readable rendering. Good for review or pasting into docs.',
    extension: 'md',
    mediaType: 'text/markdown',
  },
  {
    id: 'micro_prompt',
    label: 'Micro-prompt',
    description: 'Compact ~250-token first-person prompt. Paste into custom instructions.',
    extension: 'txt',
    mediaType: 'text/plain',
  },
];

/** What a model can take out of the package before it leaves this machine. */
export const REDACTIONS = [
  {
    flag: 'financial',
    label: 'Redact financial details',
    help: 'Dollar amounts, credit limits, crypto losses, refund negotiations, tight-finance mentions.',
  },
  {
    flag: 'locations',
    label: 'Redact real locations',
    help: 'Cities, states, addresses, specific geographies you live or work in.',
  },
  {
    flag: 'organizations',
    label: 'Redact client / organization names',
    help: "Specific companies, franchises, or employers — keeps generic references (e.g. 'SEO strategy').",
  },
  {
    flag: 'personal',
    label: 'Redact personal details',
    help: 'Health conditions, relationship/family specifics, religious or political affiliations.',
  },
] as const;

/**
 * Drawn from the list itself, which works because of its "as const". A new category there makes
 * DEFAULT_OPTIONS fail the type check until it has a value for the flag too.
 */
type RedactionFlag = (typeof REDACTIONS)[number]['flag'];

export type PackageOptions = {
  format: ExportFormat['id'];
  includeKeystones: boolean;
  redact: Record<RedactionFlag, boolean>;
  /** Words that no redaction may take out, with commas between them. */
  preserveTerms: string;
};

export const DEFAULT_OPTIONS: PackageOptions = {
  // The one that can be read at once.
  format: 'markdown',
  includeKeystones: false,
  redact: { financial: false, locations: false, organizations: false, personal: false },
  preserveTerms: '',
};

/**
 * Looks at the flags alone: terms to preserve with no category ticked do not call for a scrub.
 */
export function hasRedaction({ redact }: PackageOptions): boolean {
  return Object.values(redact).some(Boolean);
}
