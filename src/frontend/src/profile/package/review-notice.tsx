/*
 * Shows a warning to look through the package before sharing it, with the longer explanation
 * folded away behind a button. The button's wording and its aria-expanded follow the same state as
 * the text, so what is seen and what is announced agree.
 */
import { useState } from 'react';
import { Button } from '#lib/ui/button.js';
import { Notice } from '#lib/ui/notice.js';

/** Takes one line only, since it is there each time; the rest is for whoever asks. */
export function ReviewNotice() {
  // Lives in this component and is not stored, so the notice is folded up again whenever it is
  // mounted anew.
  const [isOpen, setIsOpen] = useState(false);
  // The folded text is left out of the page altogether, not just hidden, so a search in the page
  // does not find it until it is opened.
  return (
    <Notice tone="warning">
      <div className="flex items-center justify-between">
        <b>Review before sharing.</b>
        <Button
          look="quiet"
          size="small"
          className="-my-1 -mr-1.5"
          aria-expanded={isOpen}
          onClick={() => setIsOpen(!isOpen)}
        >
          {isOpen ? 'Less' : 'More'}
        </Button>
      </div>
      {isOpen && (
        <div className="mt-1 flex flex-col gap-2 text-xs">
          <p>
            This bundle is a self-distilled summary of how you work and what you care about. Details like
            financial pressure, tight finances, client relationships, or location can be misused in social
            engineering contexts. Use the privacy toggles above, or open the file in a text editor and scrub
            manually before sending it to anyone.
          </p>
          <p>
            Bundle your profile into a portable package you can paste into other AI platforms, save to disk,
            or keep as a snapshot. Use the privacy toggles to scrub sensitive details before the bundle leaves
            this machine.
          </p>
        </div>
      )}
    </Notice>
  );
}
