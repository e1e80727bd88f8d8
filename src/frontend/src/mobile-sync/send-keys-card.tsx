/*
 * Wraps the shared SwitchCard with the fixed wording for sending provider API keys to paired
 * phones. It holds no state: the caller passes in whether sending is on, and a press goes straight
 * back through onSwitch.
 */
import { SwitchCard } from './switch-card.js';

/**
 * While isBusy is true the button is disabled, so a second press cannot start another request.
 */
type SendKeysCardProps = { isOn: boolean; isBusy: boolean; onSwitch: () => void };

export function SendKeysCard({ isOn, isBusy, onSwitch }: SendKeysCardProps) {
  return (
    <SwitchCard title="Send API keys to paired devices" isOn={isOn} disabled={isBusy} onSwitch={onSwitch}>
      <p>
        Your provider API keys ride inside the same end-to-end encrypted sync envelope and land in the phone's
        Keychain — no retyping. Keys you entered on the phone yourself are never overwritten. Every
        currently-paired device receives them on its next sync (delivery is noted per device below).
      </p>
      <p className="text-sun">
        Turning this off (or unpairing a device) can't reach keys already delivered — unpairing makes the
        phone discard its synced keys on its end, but a lost or untrusted phone means rotating the keys with
        your providers.
      </p>
    </SwitchCard>
  );
}
