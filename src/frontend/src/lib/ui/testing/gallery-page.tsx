import { StrictMode, useState } from 'react';
import { createRoot } from 'react-dom/client';
import '../../../theme.css';
import { watchFields } from '../../forms/watch-fields.js';
import { watchCopies } from '../../markdown/copied-passages.js';
import { Choice } from '../choice.js';
import { TooltipArea } from '../tooltip.js';
import { AnswerPart } from './answer-part.js';
import { AttemptsPart } from './attempts-part.js';
import { FieldsPart } from './fields-part.js';
import { FormsPart } from './forms-part.js';
import { ListPart } from './list-part.js';
import { PiecesPart } from './pieces-part.js';
import { QuestionsPart } from './questions-part.js';
import { RichTextPart } from './rich-text-part.js';
import { RowsPart } from './rows-part.js';
import { TreePart } from './tree-part.js';

const PARTS = {
  list: { label: 'List beside detail', content: ListPart },
  tree: { label: 'Tree', content: TreePart },
  rows: { label: 'Rows', content: RowsPart },
  fields: { label: 'Fields', content: FieldsPart },
  forms: { label: 'Forms', content: FormsPart },
  pieces: { label: 'Smaller pieces', content: PiecesPart },
  questions: { label: 'Steps and questions', content: QuestionsPart },
  attempts: { label: 'Busy and failed', content: AttemptsPart },
  answer: { label: 'Markdown', content: AnswerPart },
  richText: { label: 'Rich text', content: RichTextPart },
};

type Part = keyof typeof PARTS;

/** The pieces that screens are made from, to look at and for tests. The address may name the part: `?part=tree`. */
function GalleryPage() {
  const [part, setPart] = useState<Part>(() => {
    const named = new URLSearchParams(location.search).get('part') ?? '';
    return Object.hasOwn(PARTS, named) ? (named as Part) : 'list';
  });
  const Content = PARTS[part].content;
  return (
    <TooltipArea>
      <div className="flex h-full flex-col">
        <nav className="border-line border-b px-6 py-2">
          <Choice
            label="Show"
            options={Object.entries(PARTS).map(([value, { label }]) => ({ value: value as Part, label }))}
            value={part}
            onChange={setPart}
          />
        </nav>
        <div className="min-h-0 flex-1">
          <Content />
        </div>
      </div>
    </TooltipArea>
  );
}

watchFields();
watchCopies();
createRoot(document.getElementById('root')!).render(
  <StrictMode>
    <GalleryPage />
  </StrictMode>,
);
