/*
 * Turns a profile into a short text, taking the stored `micro_prompt` unchanged if there is one
 * and otherwise joining lines about the person, their style and their present. The age of the
 * dynamic context is worked out first, because both ways report it and the template also prints
 * it. The small helpers at the end let absent fields vanish without leaving a bare label or
 * separator.
 */
import { fitText } from '#shared/texts/cut-text.js';
import { type JsonRecord, listOf, recordOf, textOf } from '#shared/values/unknown-values.js';
import { wholeDaysBetween } from './section-freshness.js';

type MicroRendering = {
  rendering: string;
  /** A model wrote it, or it was put together from the profile's fields. */
  source: 'llm' | 'template';
  /** Sections of which the text may tell what no longer holds. */
  staleFields: string[];
};

/**
 * Fixed here: a `ttl_days` in the profile's `section_freshness` changes `measureFreshness` but not
 * this limit.
 */
const DYNAMIC_CONTEXT_DAYS = 7;
const LONGEST_VALUE = 60;

/** Who the user is, in the first person and short enough to be pasted into any assistant. Asks no model. */
export function renderMicroProfile(profile: JsonRecord, nowMs: number): MicroRendering {
  const { last_updated } = recordOf(profile.dynamic_context);
  // An unreadable date gives NaN, which is not greater than 7, so it counts as not stale. Whole
  // days are compared: 7 days and 23 hours is still 7, and staleness starts at 8. `staleDays` is
  // thus null or at least 8, and can be tested for truth.
  const age = wholeDaysBetween(Date.parse(textOf(last_updated)), nowMs);
  const staleDays = age > DYNAMIC_CONTEXT_DAYS ? age : null;
  const microPrompt = textOf(recordOf(profile.core_profile).micro_prompt);
  if (microPrompt) {
    return { rendering: microPrompt, source: 'llm', staleFields: staleDays ? ['dynamic_context'] : [] };
  }
  // Empty when there is neither focus nor mode; then an old date makes nothing stale, as the text
  // tells nothing of the present.
  const present = describePresent(profile, staleDays);
  return {
    rendering: [...describePerson(profile), '', ...describeStyle(profile), ...present].join('\n').trim(),
    source: 'template',
    staleFields: staleDays && present.length > 0 ? ['dynamic_context'] : [],
  };
}

function describePerson(profile: JsonRecord): string[] {
  const core = recordOf(profile.core_profile);
  const { development_tools, platforms_used, custom_tools } = recordOf(profile.tools_and_workflows);
  // The set drops repeats across the three lists before the cut to five. Development tools come
  // first, so five of them leave no room for platforms or custom tools.
  const tools = new Set([development_tools, platforms_used, custom_tools].flatMap(listOf));
  const profession = core.profession ? `, ${core.profession}` : '';
  const focus = core.primary_focus ? `. My primary focus is ${core.primary_focus}` : '';
  return [
    `I'm ${core.name || 'Unknown'}${profession}${focus}.`,
    '',
    ...line('Expertise: ', listOf(profile.domain_expertise).slice(0, 4).join(', ')),
    ...line('Core tools: ', [...tools].slice(0, 5).join(', ')),
    ...line('Values: ', listOf(profile.values_and_priorities).slice(0, 3).map(shorten).join('; ')),
  ];
}

function describeStyle(profile: JsonRecord): string[] {
  const { format_pref, autonomy_level, uncertainty_handling } = recordOf(profile.interaction_preferences);
  const patterns = recordOf(profile.working_patterns);
  const approach = toWords(patterns.approach);
  const tone = toWords(recordOf(profile.communication_style).tone);
  const autonomy = toWords(autonomy_level);
  const preferences = join(', ', format_pref && `${format_pref} format`, autonomy && `${autonomy} autonomy`);
  return [
    ...line('Working style: ', join('. ', approach, tone && `${tone} communication`), '.'),
    // Who has chosen no preferences may have told theirs in their own words.
    ...(preferences ? [`I prefer ${preferences}.`] : line('', textOf(patterns.notes).trim())),
    ...line('When uncertain: ', textOf(uncertainty_handling), '.'),
  ];
}

function describePresent(profile: JsonRecord, staleDays: number | null): string[] {
  const { today_focus, work_mode } = recordOf(profile.dynamic_context);
  const present = join(
    ' | ',
    today_focus && `Current focus: ${today_focus}`,
    work_mode && `Mode: ${work_mode}`,
  );
  // Returning before the blank line and the age note keeps that note from standing alone.
  if (!present) return [];
  return ['', present, ...(staleDays ? [`(Dynamic context last updated ${staleDays} days ago)`] : [])];
}

/** No line at all without a text. */
function line(label: string, text: string, end = ''): string[] {
  return text ? [`${label}${text}${end}`] : [];
}

function join(separator: string, ...parts: unknown[]): string {
  return parts.filter(Boolean).join(separator);
}

/** The fields hold labels such as "warm_conversational". */
function toWords(label: unknown): string {
  return textOf(label).replaceAll('_', ' ');
}

/**
 * Values that are not strings pass through and become text only when the caller joins them.
 */
function shorten(value: unknown): unknown {
  return typeof value === 'string' ? fitText(value, LONGEST_VALUE, '...') : value;
}
