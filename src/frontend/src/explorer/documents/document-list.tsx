import { FileText, Trash2 } from 'lucide-react';
import { ItemList } from '#lib/ui/list/item-list.js';
import { SearchField } from '#lib/ui/search-field.js';
import { EmptyState } from '#lib/ui/states.js';
import { cutAround } from '#lib/words/cut-around.js';
import { markWords } from '#lib/words/mark-words.js';
import type { FoundDocument } from '#shared/imports/ingested-documents.js';
import { toLine } from '#shared/texts/to-line.js';
import { joinPatterns, readQueryPatterns } from '../search/query-words.js';
import { deleteDocument } from './change-documents.js';
import { factsOf, nameDocument, previewOf } from './describe-document.js';
import { Theme } from './theme.js';

const LIST_ID = 'document-list';
const MAX_TAGS = 3;
/** Two lines hold no more. */
const EXCERPT_LENGTH = 110;

type DocumentListProps = {
  documents: readonly FoundDocument[];
  query: string;
  onQuery: (query: string) => void;
  selected: FoundDocument | null;
  onSelect: (document: FoundDocument) => void;
};

export function DocumentList({ documents, query, onQuery, selected, onSelect }: DocumentListProps) {
  const wanted = joinPatterns(readQueryPatterns(query));
  return (
    <div className="flex min-h-0 flex-1 flex-col">
      <div className="border-line border-b p-3">
        <SearchField
          label="Search documents"
          placeholder="Search names and texts"
          value={query}
          onChange={onQuery}
          resultsId={LIST_ID}
          isSmall
        />
      </div>
      <ItemList
        label="Documents"
        id={LIST_ID}
        query={query.trim()}
        items={documents}
        itemKey={({ id }) => id}
        row={(document) => ({
          title: nameDocument(document),
          detail: (
            <>
              {/* The row's button lies at its right end. */}
              <span className="line-clamp-2 pr-8 text-ink-soft">
                {markWords(
                  wanted && document.passage
                    ? cutAround(toLine(document.passage), wanted, EXCERPT_LENGTH)
                    : previewOf(document),
                  wanted,
                )}
              </span>
              <span className="mt-1 flex items-center gap-1.5">
                <FileText aria-hidden className="size-3.5 shrink-0" /> {factsOf(document)}
              </span>
              <Tags tags={document.aiGeneratedTags ?? []} onTheme={onQuery} />
            </>
          ),
          actions: [
            {
              label: 'Delete',
              name: `Delete ${nameDocument(document)}`,
              icon: <Trash2 />,
              isDanger: true,
              shortcut: 'Delete',
              onSelect: () => void deleteDocument(document),
            },
          ],
        })}
        openKey={selected?.id}
        onOpen={onSelect}
        empty={<EmptyState title={`No document tells of “${query.trim()}”`} />}
      />
    </div>
  );
}

function Tags({ tags, onTheme }: { tags: string[]; onTheme: (theme: string) => void }) {
  if (tags.length === 0) return null;
  return (
    <span className="mt-1.5 flex flex-wrap gap-1">
      {tags.slice(0, MAX_TAGS).map((tag) => (
        <Theme key={tag} name={tag} onChoose={onTheme} isInRow />
      ))}
      {tags.length > MAX_TAGS && <span className="leading-5">+{tags.length - MAX_TAGS} more</span>}
    </span>
  );
}
