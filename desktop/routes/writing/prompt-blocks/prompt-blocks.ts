/*
 * Turns stored writing records into plain text blocks for prompts: a tone profile, a press
 * profile, quotations and sources. The formatters share two helpers: `labelled` returns "" for a
 * value that cannot be printed, and `joinLines` drops such empty strings, so an absent field
 * leaves neither a bare label nor a gap. Blank lines that are wanted must therefore be added
 * outside `joinLines`.
 */
import { cutText } from '#shared/texts/cut-text.js';
import { isRecord, listOf, recordOf } from '#shared/values/unknown-values.js';
import type { PressProfile, QuotationItem, SourceItem } from '#shared/writing/writing.js';

const MAX_PHRASES = 12;
const MAX_QUESTION_LENGTH = 500;
const MAX_SOURCE_LENGTH = 3000;

const DATELINE_RULE =
  '(USE THIS FOR THE DATELINE — write its city and state in CAPITALS at the start of the lead paragraph. Example: the location "Portland, OR, USA" gives the dateline "PORTLAND, OR — Month Day, Year —")';
const PRESS_PROFILE_NOTE =
  'Note about this Press Profile: the boilerplate paragraph, Media Contact block, and ### terminator are appended automatically at the Finalize phase from the data above. Do NOT write them in the draft. Write the full release in Markdown ("FOR IMMEDIATE RELEASE" label, # headline, ## subhead, dateline and lead, body paragraphs, attributed quotes, closing line) and STOP at the closing line.';
const UNKNOWN_SPEAKER =
  '(speaker not specified — use the spokesperson named elsewhere in the brief, or the placeholder "[Spokesperson Name], [Title]")';

/** How the user writes. A model has written the analysis, so whatever is missing or malformed is left out. */
export function formatToneProfile(tone: unknown): string {
  // `more` collects the remaining keys, from which vocabulary and structural patterns are read
  // below. Each nested part goes through `recordOf` or `listOf`, so a null or a wrong type there
  // yields no line and no exception.
  const { summary, formality, person, tone_descriptors, sentence_style, notable_characteristics, ...more } =
    recordOf(tone);
  const sentences = recordOf(sentence_style);
  const vocabulary = recordOf(more.vocabulary);
  const structure = recordOf(more.structural_patterns);
  const phrases = listOf(vocabulary.common_phrases).slice(0, MAX_PHRASES);
  // These parts share one line, for example "avg 14, patterns: short; long". Empty ones are
  // filtered out before joining, or stray commas would remain.
  const sentenceParts = [
    labelled('avg ', sentences.avg_length),
    labelled('complexity ', sentences.complexity),
    labelled('patterns: ', listOf(sentences.patterns).join('; ')),
  ];
  return joinLines([
    labelled('Summary: ', summary),
    labelled('Formality: ', formality),
    labelled('Person: ', person),
    labelled('Tone: ', listOf(tone_descriptors).join(', ')),
    labelled('Sentence style: ', sentenceParts.filter(Boolean).join(', ')),
    labelled('Jargon level: ', vocabulary.jargon_level),
    labelled('Commonly used phrases: ', phrases.map((phrase) => `"${phrase}"`).join(', ')),
    labelled('Avoided patterns: ', listOf(vocabulary.avoided_patterns).join(', ')),
    labelled('Intro style: ', structure.intro_style),
    labelled('Transitions: ', structure.transition_style),
    labelled('Closing style: ', structure.closing_style),
    labelled('Notable: ', listOf(notable_characteristics).join('; ')),
  ]);
}

export function formatPressProfile(pressProfile: PressProfile | null | undefined): string {
  if (!pressProfile) return '';
  const { name, url, foundingYear, location, industry } = pressProfile.organization;
  // Only organization facts and the label are included. Boilerplate and media contact are
  // withheld, in keeping with the note that tells the model not to write them. The location is
  // tested before the dateline rule is attached, since the rule alone would otherwise count as a
  // value and print a location line without a place.
  const facts = joinLines([
    `PRESS PROFILE — "${pressProfile.label || 'Unnamed'}":`,
    labelled('- Organization: ', name),
    labelled('- URL: ', url),
    labelled('- Founded: ', foundingYear),
    labelled('- Location: ', location && `${location} ${DATELINE_RULE}`),
    labelled('- Industry: ', industry),
  ]);
  return `${facts}\n\n${PRESS_PROFILE_NOTE}`;
}

export function formatQuotationsList(quotationsList: QuotationItem[] | null | undefined): string {
  // Filtering comes before `map`, so `index` counts only the rows that are printed and the numbers
  // have no gaps.
  return listOf(quotationsList)
    .filter(isQuotation)
    .map(({ text, speakerName, speakerRole, questionContext }, index) => {
      // Either part may be missing: "Jane" and "CEO" give "Jane, CEO", a name alone stands without
      // a comma, and with neither the hint for unknown speakers is used.
      const speaker = [speakerName, speakerRole].map((part) => part?.trim()).filter(Boolean);
      return joinLines([
        `${index + 1}. "${text.trim()}"`,
        `   Attribution: ${speaker.join(', ') || UNKNOWN_SPEAKER}`,
        labelled(
          "   Context (the question this answer responded to — for your reference only, don't include in the release): ",
          cutText(questionContext ?? '', MAX_QUESTION_LENGTH),
        ),
      ]);
    })
    .join('\n\n');
}

export function formatSources(
  sources: SourceItem[] | null | undefined,
  maxLength = MAX_SOURCE_LENGTH,
): string {
  // No source is left out, even one without content, so the number is always the position in the
  // list plus one. `nameNumbers` relies on the same arithmetic when it turns "[2]" back into
  // `sources[1]`; filtering here would make it name the wrong source.
  return (sources ?? [])
    .map(({ type, label, sourceUrl, content }, index) => {
      const kind = type === 'tweet_url' ? 'tweet' : type === 'url' ? 'article' : 'note';
      return joinLines([
        `[${index + 1}] [${kind}]${label ? ` — ${label}` : ''}`,
        labelled('  url: ', sourceUrl),
        labelled('  ', shortenSource(content ?? '', maxLength)),
      ]);
    })
    .join('\n\n');
}

/** Keeps the lines, without which lists, tables and code say nothing, and sets them in, so that none looks like a prompt. */
function shortenSource(content: string, maxLength: number): string {
  // Trailing blanks go first, so that lines of mere spaces become empty and can be collapsed by
  // the later replacement. Runs of spaces shrink only after a visible character, which keeps the
  // indentation of nested lists and code.
  const text = content
    .split(/\r?\n/)
    .map((line) => line.trimEnd().replace(/(?<=\S)\s+/g, ' '))
    .join('\n')
    .replace(/\n{3,}/g, '\n\n')
    .trim();
  // Cut before the lines are set in, so the added spaces do not count towards `maxLength`. The
  // first line gets its indent from the caller's label, and empty lines get none because the
  // pattern needs a character after the break.
  return cutText(text, maxLength)
    .trimEnd()
    .replace(/\n(?=.)/g, '\n  ');
}

function isQuotation(row: unknown): row is QuotationItem {
  return isRecord(row) && typeof row.text === 'string' && row.text.trim() !== '';
}

/** Nothing for a value that is missing, or that is no word. */
function labelled(label: string, value: unknown): string {
  // Objects, lists and booleans would print as noise, so only strings and numbers pass. "" and 0
  // count as missing too.
  const isWord = typeof value === 'string' || typeof value === 'number';
  return isWord && value ? `${label}${value}` : '';
}

function joinLines(lines: string[]): string {
  return lines.filter(Boolean).join('\n');
}
