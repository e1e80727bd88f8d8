/*
 * Offers a button for a pairing code and, once there is one, shows it both as a QR code and as
 * fields to type in. The offer and the obstacle come from the parent, and `onPair` asks it for a
 * new offer. An obstacle wins over an offer: the code disappears and the button is disabled until
 * the obstacle is gone.
 */
import { Button } from '#lib/ui/button.js';
import { Card } from '#lib/ui/card.js';
import { formatClock } from '#lib/words/format-times.js';
import type { PairingOffer } from '#shared/application/mobile-sync.js';
import { CopyField } from './copy-field.js';
import { PHONE_APP } from './phone-app.js';

type PairingCardProps = {
  /**
   * Null until a code has been asked for.
   */
  offer: PairingOffer | null;
  /** What comes before a code is of any use. */
  obstacle: string | null;
  isBusy: boolean;
  onPair: () => void;
};

/**
 * The button is the primary one only while asking for a code is the next step. With a code on show
 * it turns secondary but still works, and pressing it replaces the code.
 */
export function PairingCard({ offer, obstacle, isBusy, onPair }: PairingCardProps) {
  return (
    <Card
      title="Pair a phone"
      description={obstacle}
      actions={
        <Button
          look={!obstacle && !offer ? 'primary' : 'secondary'}
          disabled={isBusy || obstacle !== null}
          onClick={onPair}
        >
          Show pairing code
        </Button>
      }
    >
      {offer && !obstacle && <Offer {...offer} />}
    </Card>
  );
}

/**
 * Both ways of pairing come from the same offer, so they must be shown together and replaced
 * together. Without a QR image the left side points to the fields on the right, which do not
 * depend on it.
 */
function Offer({ qrDataUrl, qrPayload, code, expiresAt, lan }: PairingOffer) {
  // Falls back to the hosts of the QR code when the network reports no address, and to a dash when
  // there are none either. The hint about several IPs looks only at `lan.addresses`, so the
  // fallback does not bring it up.
  const addresses = lan.addresses.length > 0 ? lan.addresses : qrPayload.hosts;
  return (
    <div className="grid grid-cols-1 gap-x-5 gap-y-5 @2xl:grid-cols-[16rem_minmax(0,1fr)]">
      <div className="flex flex-col gap-3 text-sm">
        {qrDataUrl ? (
          <img
            src={qrDataUrl}
            alt="Pairing QR code"
            width={240}
            height={240}
            // Cameras find a code by the white around it.
            className="box-content rounded-md border-8 border-white bg-white"
          />
        ) : (
          <p>QR unavailable — enter the code manually in the app.</p>
        )}
        <p>
          In {PHONE_APP}, tap <em>Pair</em> and scan this.
        </p>
        <p className="text-ink-faint">Expires {formatClock(expiresAt)}. One phone per code.</p>
      </div>
      <section aria-label="Enter by hand" className="flex min-w-0 flex-col gap-3">
        <h3 className="font-medium text-sm">No camera yet? Enter these in the app:</h3>
        <CopyField label="Desktop IP" value={addresses[0] ?? '—'} />
        <CopyField label="Port" value={String(lan.port)} />
        <CopyField label="Pairing code" value={code} />
        <CopyField label="Sync key" value={qrPayload.syncKey} mono />
        {lan.addresses.length > 1 && (
          <p className="text-ink-faint text-sm">
            Multiple IPs — use the one on the same Wi-Fi as your phone: {lan.addresses.join(', ')}
          </p>
        )}
      </section>
    </div>
  );
}
