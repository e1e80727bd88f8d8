import { useAnnouncement } from '../window/announce.js';

/** What is said to those who hear the screen, and nobody sees. */
export function Announcements() {
  const announcement = useAnnouncement();
  return (
    <div aria-live="polite" className="sr-only">
      {announcement && <p key={announcement.id}>{announcement.text}</p>}
    </div>
  );
}
