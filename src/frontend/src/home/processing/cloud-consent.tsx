import { Button } from '#lib/ui/button.js';

export function CloudConsent({
  isSwitching,
  isBusy,
  onAllow,
  onCancel,
}: {
  /** The dial stands elsewhere, and turns to Cloud with the user's yes. */
  isSwitching: boolean;
  isBusy: boolean;
  onAllow: () => void;
  onCancel: () => void;
}) {
  return (
    <section aria-labelledby="cloud-consent" className="rounded-md border border-sun/40 bg-sun/10 p-4">
      <h3 id="cloud-consent" className="font-medium">
        Cloud processing uses your API key
      </h3>
      <p className="mt-1 text-ink-soft text-sm">
        Overnight and background jobs will call a paid model on your account while you are not watching. Cost
        depends on the model and how much there is to process — typically pennies per run, but you are
        responsible for any API charges incurred. You can turn this off again at any time, and local
        processing stays free.
      </p>
      <div className="mt-3 flex gap-2">
        <Button isBusy={isBusy} onClick={onAllow}>
          {isSwitching ? 'Allow and switch to Cloud' : 'Allow'}
        </Button>
        {/* The button that asked for this is gone, and with it the place of whoever uses the keyboard. */}
        <Button autoFocus look="quiet" disabled={isBusy} onClick={onCancel}>
          Cancel
        </Button>
      </div>
    </section>
  );
}
