/*
 * Turns a profile into Markdown as a flat list of lines that is joined once at the end. The
 * helpers return arrays of lines, empty when they have nothing to say, and their callers spread
 * them, so absent values leave neither a label nor a gap. Headings depend on this: a section is
 * written only when the lines collected for it are not empty.
 */
import { readPortrait } from '#shared/profile/profile-portrait.js';
import { isRecord, type JsonRecord, listOf, recordOf, textOf } from '#shared/values/unknown-values.js';
import { withoutReplaced } from '../context-profile/current-keystones.js';
import { isProfileDocument } from '../profile-store/profile-document.js';

/** The profile as a document to read. It holds the prose or the fields, never both: they say the same. */
export function formatProfileAsMarkdown(profileOrDocument: JsonRecord = {}): string {
  // Accepts the wrapping document as well as the bare profile; from here on only the inner record
  // is read.
  const profile = isProfileDocument(profileOrDocument)
    ? profileOrDocument.kestrelbAY_profile
    : profileOrDocument;
  const { name, profession, primary_focus } = recordOf(profile.core_profile);
  const prose = readPortrait(profile);
  return [
    '# Wayfold Profile',
    ...(name ? ['', `**Name:** ${name}`] : []),
    ...(profession ? [`**Profession:** ${profession}`] : []),
    ...(primary_focus ? [`**Primary focus:** ${primary_focus}`] : []),
    ...(prose.trim() ? section('Summary', ['', prose]) : describeFields(profile)),
    ...section('Keystones', listKeystones(profile.keystones)),
  ].join('\n');
}

function describeFields(profile: JsonRecord): string[] {
  const tools = recordOf(profile.tools_and_workflows);
  const style = recordOf(profile.communication_style);
  const patterns = recordOf(profile.working_patterns);
  return [
    ...section('Tools & Workflows', [
      ...fact('Preferred AI models', listOf(tools.preferred_ai_models).join(', ')),
      ...fact('Development tools', listOf(tools.development_tools).join(', ')),
      ...fact('Core tools', listOf(tools.custom_tools).join(', ')),
      ...notes(tools.notes),
    ]),
    ...section('Communication Style', [...fact('Tone', style.tone), ...bullets(style.characteristics)]),
    ...section('Working Patterns', [
      ...fact('Approach', patterns.approach),
      ...fact('Decision-making', patterns.decision_making),
      ...fact('Collaboration', patterns.collaboration_style),
      ...fact('Problem-solving', patterns.problem_solving),
      ...notes(patterns.notes),
    ]),
    ...section('Domain Expertise', bullets(profile.domain_expertise)),
    ...section('Values & Priorities', bullets(profile.values_and_priorities)),
  ];
}

function listKeystones(keystones: unknown): string[] {
  // Exports of others may hold plain texts in place of records.
  const entries = listOf(keystones).map((entry) => (isRecord(entry) ? entry : { content: entry }));
  // Replaced keystones must go while the entries are still records, since the texts alone no
  // longer tell which one took the place of another. A text that comes out empty is then dropped
  // by `bullets`.
  return bullets(withoutReplaced(entries).map(({ content }) => textOf(content)));
}

/** Nothing without content. */
function section(title: string, lines: string[]): string[] {
  return lines.length > 0 ? ['', `## ${title}`, ...lines] : [];
}

function fact(label: string, value: unknown): string[] {
  // An empty list gives no line either: joined, it is an empty text and thus falsy.
  return value ? [`- **${label}:** ${value}`] : [];
}

function notes(text: unknown): string[] {
  // The empty line ends the list above. Without it, Markdown would read the notes as a
  // continuation of the last bullet.
  return text ? ['', String(text)] : [];
}

function bullets(entries: unknown): string[] {
  return listOf(entries)
    .filter(Boolean)
    .map((entry) => `- ${entry}`);
}
