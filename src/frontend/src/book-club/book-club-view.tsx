/*
 * Switches between the shelf and a single book. Which book is open is held in BookClubView alone:
 * a card's click sets the id, and going back, which BookDetail also does after deleting, sets it
 * to null. The shelf is built anew each time the user returns to it. It asks for the books and
 * their glances separately, so the list need not wait for the pictures.
 */
import { BookOpen } from 'lucide-react';
import { useState } from 'react';
import { useAnswer } from '#lib/server/use-answer.js';
import { Button } from '#lib/ui/button.js';
import { Screen } from '#lib/ui/screen.js';
import { EmptyState, ErrorState, LoadingState } from '#lib/ui/states.js';
import { openView } from '#lib/window/navigation.js';
import type { BookGlances, BookList } from '#shared/notebook/book-club.js';
import { PHONE_APP } from '../mobile-sync/phone-app.js';
import { BookCard } from './book-card.js';
import { BookDetail } from './book-detail.js';

/** The books that the user reads with Lumora on the phone. Here they are looked at. */
export function BookClubView() {
  const [openId, setOpenId] = useState<string | null>(null);
  return openId === null ? (
    <Shelf onOpen={setOpenId} />
  ) : (
    <BookDetail id={openId} onBack={() => setOpenId(null)} />
  );
}

function Shelf({ onOpen }: { onOpen: (id: string) => void }) {
  const { data, error, reload } = useAnswer<BookList>('/api/bookclub/books', {
    failure: { otherwise: 'Failed to load your Book Club shelf.' },
  });
  // Only the data is taken, so a failure here goes unmentioned and the cards merely lack picture
  // and thought. The answer is looked up by book id, and a book without an entry gets undefined.
  const glances = useAnswer<BookGlances>('/api/bookclub/glances').data;
  // The error takes the place of the list only when there is no data. If a later reload fails, the
  // books already fetched stay on view.
  return (
    <Screen
      title="Book Club"
      answers={[{ data, error, reload }]}
      description={
        <>
          Books you're reading alongside <em className="text-ink-soft">Lumora</em> in {PHONE_APP} — page by
          page, blind to what's coming. Capture and discussion happen on your phone; read the journals back
          here.
        </>
      }
    >
      {error && !data ? (
        <ErrorState title="Your books could not be loaded" message={error} onRetry={reload} />
      ) : !data ? (
        <LoadingState />
      ) : data.books.length === 0 ? (
        <EmptyState
          icon={<BookOpen />}
          title="No books yet."
          hint={`Start one in the Book tab of ${PHONE_APP}, photograph a page, and it'll appear here.`}
          action={
            <Button look="primary" onClick={() => openView('mobileSync')}>
              Connect your phone
            </Button>
          }
        />
      ) : (
        <ul aria-label="Books" className="grid grid-cols-1 gap-4 @3xl:grid-cols-2">
          {data.books.map((book) => (
            <li key={book.id}>
              <BookCard book={book} glance={glances?.[book.id]} onOpen={() => onOpen(book.id)} />
            </li>
          ))}
        </ul>
      )}
    </Screen>
  );
}
