import type { ListedPage } from '../../../shared/book-club.js';
import { recordOf, textOf } from '../../../shared/unknown-values.js';
import { MarkdownLite } from '../lib/markdown/markdown-lite.js';
import { nameModel } from '../lib/model-names.js';
import { withPageKey } from '../lib/page-key.js';
import { linesOf } from './book-texts.js';
import { LineSection, TextSection } from './text-section.js';

export function PageReflection({ path, page }: { path: string; page: ListedPage }) {
  const { seq, hasImage, imageMtime, model, servedBy } = page;
  const reflection = recordOf(page.reflection);
  const interpretation = textOf(reflection.interpretation);
  const integrity = textOf(reflection.integrity);
  const quotes = linesOf(reflection.memorable_quotes);
  return (
    <div className="flex flex-col gap-4 border-line border-t px-4 py-4">
      {hasImage && (
        <img
          src={withPageKey(`${path}/pages/${seq}/image?v=${imageMtime || 0}`)}
          alt={`Illustration of page ${seq}`}
          className="max-h-96 self-start rounded-md"
        />
      )}
      <LineSection title="What happened" lines={linesOf(reflection.factual)} />
      <LineSection title="Noticing" lines={linesOf(reflection.noticing)} />
      {interpretation && (
        <TextSection title="Interpretation">
          <MarkdownLite text={interpretation} />
        </TextSection>
      )}
      <LineSection title="Open questions" lines={linesOf(reflection.open_questions)} />
      <LineSection title="Predictions" lines={linesOf(reflection.predictions)} />
      {quotes.length > 0 && (
        <TextSection title="Quotes">
          {quotes.map((quote) => (
            <blockquote key={quote} className="border-line-strong border-l-2 pl-3 italic">
              “{quote}”
            </blockquote>
          ))}
        </TextSection>
      )}
      {integrity && (
        <TextSection title="Integrity">
          <MarkdownLite text={integrity} />
        </TextSection>
      )}
      {model && (
        <p className="text-ink-faint text-xs">
          {servedBy && servedBy !== model ? `${nameModel(model)} → ${nameModel(servedBy)}` : nameModel(model)}
        </p>
      )}
    </div>
  );
}
