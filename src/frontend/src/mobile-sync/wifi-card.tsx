/*
 * Shows whether the phone can reach this computer over the local network, and what to do if it
 * cannot. The running flag picks between the listening details and an invitation to turn sync on.
 * Within the details, an empty address list replaces the firewall hint with a warning. The notice
 * about a taken port is independent of both and brings its own button, so the user can move to
 * another port without the main switch.
 */
import { Button } from '#lib/ui/button.js';
import { Code } from '#lib/ui/code.js';
import { Notice } from '#lib/ui/notice.js';
import { getDesktopBridge } from '#lib/window/desktop-bridge.js';
import type { SyncLanAnswer } from '#shared/application/mobile-sync.js';
import { SwitchCard } from './switch-card.js';

type WifiCardProps = {
  lan: SyncLanAnswer;
  isBusy: boolean;
  onSwitch: () => void;
  /**
   * Separate from onSwitch because a new port has a price: phones paired before must be paired
   * again.
   */
  onUseOtherPort: () => void;
};

export function WifiCard({ lan, isBusy, onSwitch, onUseOtherPort }: WifiCardProps) {
  const { available, running, port, isPortTaken, addresses } = lan;
  // Only a list that is present and empty means no network. With addresses undefined the
  // comparison is undefined !== 0, which is true, so an answer without a list raises no warning;
  // [] gives 0 !== 0, which is false.
  const hasNetwork = addresses?.length !== 0;
  return (
    <SwitchCard
      title="Wi-Fi sync"
      isOn={running}
      disabled={isBusy || !available}
      isNextStep={!running}
      onSwitch={onSwitch}
    >
      {running ? (
        <>
          <p>
            Listening on port <Code>{port}</Code>
            {hasNetwork && ' at '}
            {addresses?.map((address) => (
              <span key={address}>
                <Code>{address}</Code>{' '}
              </span>
            ))}
          </p>
          {hasNetwork ? (
            <p className="text-ink-faint">{describeFirewall(port)}</p>
          ) : (
            <Notice tone="warning">
              This computer is in no network. Connect it to the Wi-Fi that your phone uses, then show the
              pairing code.
            </Notice>
          )}
        </>
      ) : (
        <p>Turn on to let your phone reach this computer on the local network.</p>
      )}
      {isPortTaken && (
        <Notice
          tone="bad"
          action={
            <Button size="small" disabled={isBusy} onClick={onUseOtherPort}>
              Use another port
            </Button>
          }
        >
          Another program uses port <Code>{port}</Code>. Close it and turn sync on again, or use another port:
          phones that are paired already then have to be paired once more.
        </Notice>
      )}
    </SwitchCard>
  );
}

/**
 * The port is named only in the Linux text, where the user may have to open it by hand; the other
 * two texts speak of a prompt by the system.
 */
function describeFirewall(port: SyncLanAnswer['port']): string {
  const platform = getDesktopBridge()?.platform;
  if (platform === 'linux') return `If this computer has a firewall, let your phone through on port ${port}.`;
  return platform === 'darwin'
    ? 'First start may ask whether Kestrelbay can accept incoming network connections — click Allow so your phone can connect.'
    : 'First start may trigger a Windows Firewall prompt — allow Kestrelbay on private networks so your phone can connect.';
}
