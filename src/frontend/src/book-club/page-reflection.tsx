import { useState } from 'react';
import { ImageViewer } from '#lib/images/image-viewer.js';
import { MarkdownLite } from '#lib/markdown/markdown-lite.js';
import { nameModel } from '#lib/words/model-names.js';
import type { ListedPage } from '#shared/notebook/book-club.js';
import { recordOf, textOf } from '#shared/values/unknown-values.js';
import { linesOf, pageImageUrl } from './book-texts.js';
import { LineSection, TextSection } from './text-section.js';

export function PageReflection({ bookId, page }: { bookId: string; page: ListedPage }) {
  const { seq, hasImage, model, servedBy } = page;
  const [isViewed, setIsViewed] = useState(false);
  const picture = { src: pageImageUrl(bookId, page), alt: `Illustration of page ${seq}` };
  const reflection = recordOf(page.reflection);
  const interpretation = textOf(reflection.interpretation);
  const integrity = textOf(reflection.integrity);
  const quotes = linesOf(reflection.memorable_quotes);
  return (
    <div className="flex @3xl:flex-row flex-col-reverse items-start gap-x-8 gap-y-4 border-line border-t p-5">
      <div className="flex min-w-0 flex-1 flex-col gap-5">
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
            {servedBy && servedBy !== model
              ? `${nameModel(model)} → ${nameModel(servedBy)}`
              : nameModel(model)}
          </p>
        )}
      </div>
      {hasImage && (
        <button
          type="button"
          title="Click to view full size"
          onClick={() => setIsViewed(true)}
          className="shrink-0 @3xl:max-w-[45%]"
        >
          <img src={picture.src} alt={picture.alt} className="max-h-96 rounded-md" />
        </button>
      )}
      {isViewed && <ImageViewer {...picture} onClose={() => setIsViewed(false)} />}
    </div>
  );
}
