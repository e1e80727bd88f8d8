/*
 * Lays out a model's analysis of a voice as a summary, three short fields and titled sections.
 * Since the answer can have any shape, each value passes through recordOf, textOf or the local
 * readTexts before it is shown. Parts without content are mostly left out, but the three cards
 * stay and show a dash, which keeps the grid even.
 */
import { listOf, recordOf, textOf } from '#shared/values/unknown-values.js';
import type { VoiceAnalysis } from '#shared/writing/writing.js';
import { Bullets, ChipList, Chips, ProfileFieldCard, ViewerSection } from './voice-parts.js';

/** What a model has found in the samples. It may have left out anything, or answered in another form. */
export function VoiceDescription({ voice }: { voice: VoiceAnalysis }) {
  // The nested parts may be absent or of another type. Reading them through recordOf lets the
  // lines below take fields from them without further checks.
  const style = recordOf(voice.sentence_style);
  const vocabulary = recordOf(voice.vocabulary);
  const structure = recordOf(voice.structural_patterns);
  const descriptors = readTexts(voice.tone_descriptors);
  // The lists may be missing too. They come out empty then, and the length checks below keep their
  // chips or bullets away.
  const phrases = readTexts(vocabulary.common_phrases);
  const avoided = readTexts(vocabulary.avoided_patterns);
  const patterns = readTexts(style.patterns);
  const characteristics = readTexts(voice.notable_characteristics);
  const summary = textOf(voice.summary);
  return (
    <div className="flex flex-col gap-5">
      {summary && (
        <blockquote className="border-line-strong border-l-2 pl-4 text-ink-soft italic">{summary}</blockquote>
      )}
      <div className="grid grid-cols-3 gap-2">
        <ProfileFieldCard label="Formality" value={textOf(voice.formality)} />
        <ProfileFieldCard label="Person" value={textOf(voice.person)} />
        <ProfileFieldCard label="Jargon Level" value={textOf(vocabulary.jargon_level)} />
      </div>
      {descriptors.length > 0 && (
        <ViewerSection title="Tone Descriptors">
          <Chips items={descriptors} />
        </ViewerSection>
      )}
      {voice.sentence_style && (
        <ViewerSection title="Sentence Style">
          <div className="flex flex-col gap-2">
            <Facts
              isInline
              facts={[
                ['Avg length:', style.avg_length],
                ['Complexity:', style.complexity],
              ]}
            />
            {patterns.length > 0 && <Bullets items={patterns} />}
          </div>
        </ViewerSection>
      )}
      {[vocabulary.common_phrases, vocabulary.avoided_patterns].some(Array.isArray) && (
        <ViewerSection title="Vocabulary">
          <div className="flex flex-col gap-3">
            {phrases.length > 0 && <ChipList label="Common phrases" items={phrases} tone="neutral" />}
            {avoided.length > 0 && <ChipList label="Avoided patterns" items={avoided} tone="muted" />}
          </div>
        </ViewerSection>
      )}
      {voice.structural_patterns && (
        <ViewerSection title="Structural Patterns">
          <Facts
            facts={[
              ['Intro', structure.intro_style],
              ['Transitions', structure.transition_style],
              ['Closing', structure.closing_style],
            ]}
          />
        </ViewerSection>
      )}
      {characteristics.length > 0 && (
        <ViewerSection title="Notable Characteristics">
          <Bullets items={characteristics} />
        </ViewerSection>
      )}
    </div>
  );
}

/**
 * Pairs of a name and a value of unknown type. A pair whose value gives no text is skipped, name
 * included, so a style with only a complexity shows that one line. Names serve as keys and must
 * differ within a list.
 */
function Facts({ facts, isInline }: { facts: [string, unknown][]; isInline?: boolean }) {
  return (
    <dl className={isInline ? 'flex flex-wrap gap-x-6 text-sm' : 'flex flex-col gap-1 text-sm'}>
      {facts.map(([name, value]) =>
        textOf(value) ? (
          <div key={name} className="flex gap-2">
            <dt className="shrink-0 text-ink-faint">{name}</dt>
            <dd className="text-ink-soft">{textOf(value)}</dd>
          </div>
        ) : null,
      )}
    </dl>
  );
}

/**
 * Gives the distinct texts of a list that may hold anything, in their first order: 'warm',
 * 'brief', 'warm' and an empty text become 'warm', 'brief'. Chips and Bullets use the texts as
 * keys, so a repeated one would clash there.
 */
function readTexts(value: unknown): string[] {
  return [...new Set(listOf(value).map(textOf).filter(Boolean))];
}
