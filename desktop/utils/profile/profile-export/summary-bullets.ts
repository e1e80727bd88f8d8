/*
 * Condenses a profile into a few short lines. The structured fields come first, in a fixed order,
 * and empty ones drop out. Only when none is left are lines taken from the prose instead, so the
 * two sources never mix.
 */
import { cutText } from '#shared/texts/cut-text.js';
import { toLine } from '#shared/texts/to-line.js';
import { type JsonRecord, listOf, recordOf, textOf } from '#shared/values/unknown-values.js';

const MAX_NOTES_LENGTH = 140;
const MAX_LINE_LENGTH = 160;
const MAX_CANDIDATES = 12;
const MAX_BULLETS = 6;

/** The profile in up to seven short statements; where it has none, those of the prose. */
export function bulletsFromProfile(profile: JsonRecord, prose: string): string[] {
  const core = recordOf(profile.core_profile);
  const { custom_tools, custom_workflows } = recordOf(profile.tools_and_workflows);
  const notes = toLine(textOf(recordOf(profile.working_patterns).notes));
  const bullets = [
    [core.name, core.profession]
      .map((text) => textOf(text).trim())
      .filter(Boolean)
      .join(' — '),
    labelled('Goal', textOf(core.primary_focus).trim()),
    labelled('Values', listOf(profile.values_and_priorities).slice(0, 5).join(', ')),
    cutText(notes, MAX_NOTES_LENGTH),
    labelled('Tools', listOf(custom_tools).slice(0, 6).join(', ')),
    labelled('Workflows', listOf(custom_workflows).slice(0, 4).join(', ')),
    labelled('Domains', listOf(profile.domain_expertise).slice(0, 6).join(', ')),
  ].filter(Boolean);
  return bullets.length > 0 ? bullets : toCompactBullets(prose);
}

/** The first lines of a Markdown text, without their marks. */
export function toCompactBullets(prose: string): string[] {
  // List marks go first, so that the length is measured on the text itself. A number counts as a
  // mark only with a dot and a space behind it: "1. Ships weekly" loses it, "3.5 years" does not.
  // The cut to 12 candidates precedes the search for duplicates, so repeated lines use up places.
  const lines = prose
    .split(/\n+/)
    .map((line) =>
      line
        .trim()
        .replace(/^(?:\d{1,3}\.\s|[-*•–—])\s*/, '')
        .trim(),
    )
    .filter(Boolean)
    .slice(0, MAX_CANDIDATES)
    .map((line) => (line.length > MAX_LINE_LENGTH ? `${cutText(line, MAX_LINE_LENGTH - 3)}…` : line))
    .map((line) => toLine(line.replace(/[`*"]/g, '')));
  const isFirst = (line: string, place: number) =>
    lines.findIndex((other) => other.toLowerCase() === line.toLowerCase()) === place;
  // A line made of marks alone, such as "***", can be empty by now, hence the check of `line`.
  // Among lines that differ only in case, the earliest stays.
  return lines.filter((line, place) => line && isFirst(line, place)).slice(0, MAX_BULLETS);
}

function labelled(label: string, text: string): string {
  // An empty text comes back as it is, so the filter in `bulletsFromProfile` drops it and no label
  // stands alone.
  return text && `${label}: ${text}`;
}
