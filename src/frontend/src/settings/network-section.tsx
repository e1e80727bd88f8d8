/*
 * Lets the user open Kestrelbay's server to the local network. Switching on first raises a
 * question as a window event, and only its confirm callback saves; switching off saves at once.
 * The switch shows the stored setting, so it stays off while the question is open and after a
 * refusal.
 */
import { Card } from '#lib/ui/card.js';
import { Code } from '#lib/ui/code.js';
import { Notice } from '#lib/ui/notice.js';
import { Switch } from '#lib/ui/switch.js';
import { raise } from '#lib/window/window-events.js';
import { saveSetting } from './save-setting.js';
import type { ShownSettings } from './settings-state.js';

/**
 * Joined with blank lines, so the dialog receives one text of three paragraphs.
 */
const LAN_QUESTION = [
  'Allow connections from your local network?',
  "This exposes Kestrelbay's entire API to anyone on this Wi-Fi / LAN.",
  'Only enable this if you trust everyone on this network.',
].join('\n\n');

export function NetworkSection({ settings }: { settings: ShownSettings }) {
  // The address is drawn only when access is on and both its parts are known; a null port would
  // otherwise end up as the word null in the link.
  const { lanBindEnabled, lanAddress, serverPort } = settings;

  // The parameter hides the stored value of the same name: in here it is the wanted one. The toast
  // gets 5000 ms, as it also carries the request to restart.
  const change = (lanBindEnabled: boolean) =>
    void saveSetting(
      { lanBindEnabled },
      {
        success: `LAN access ${lanBindEnabled ? 'enabled' : 'disabled'} — restart Kestrelbay for it to take effect`,
        durationMs: 5000,
      },
    );
  const askFirst = (isOn: boolean) => {
    // Closing the access needs no question, and returning here keeps the dialog from being raised.
    if (!isOn) return change(false);
    raise('kestrelbay:confirm', {
      message: LAN_QUESTION,
      confirmLabel: 'Allow connections',
      // The answer comes back through this callback and not as a result of raise. Unless it is
      // called nothing is saved, so a refusal leaves nothing to undo.
      onConfirm: () => change(true),
    });
  };

  return (
    <Card
      title="Network"
      description="By default, Kestrelbay's local server only accepts connections from this machine. Enable LAN access if you want to reach Kestrelbay from another device on the same network — for example, displaying a scheduled-task output on a tablet, kitchen display, or phone."
    >
      <div className="flex flex-col gap-5">
        <Notice tone="warning">
          <strong className="text-ink">Privacy warning.</strong> When LAN access is on, Kestrelbay's entire
          API is reachable from any device on this Wi-Fi / LAN. Only enable on networks where you trust every
          connected device.
        </Notice>
        <Switch
          label="Allow connections from local network."
          hint={
            <>
              Switches the server bind from <Code>127.0.0.1</Code> to <Code>0.0.0.0</Code>.{' '}
              <strong className="text-ink-soft">
                Restart Kestrelbay after toggling for the change to take effect.
              </strong>
            </>
          }
          isOn={lanBindEnabled}
          onChange={askFirst}
        />
        {lanBindEnabled && lanAddress && serverPort !== null && (
          <div className="rounded-md border border-line bg-ground p-4 text-sm">
            <p className="text-ink-soft">Reachable from other devices on this network at:</p>
            <p className="my-2 select-all font-mono text-base [font-variant-ligatures:none]">{`http://${lanAddress}:${serverPort}`}</p>
            <p className="text-ink-faint text-xs">
              Note: this address is Kestrelbay's best guess based on the first non-loopback interface. If the
              device is on a VPN or has multiple network adapters, the correct address may differ.
            </p>
          </div>
        )}
      </div>
    </Card>
  );
}
