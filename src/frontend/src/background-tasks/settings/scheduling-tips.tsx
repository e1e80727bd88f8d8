/*
 * Renders the advice on keeping the computer awake for the nightly run. The desktop bridge's
 * platform picks the paragraph: 'darwin' gets the macOS steps, and everything else, a missing
 * bridge included, gets those for Windows. The wake-lock's length and the menu paths are fixed
 * text, not read from a setting, so they have to be kept in step by hand.
 */
import { getDesktopBridge } from '#lib/window/desktop-bridge.js';

export function SchedulingTips() {
  return (
    <div className="flex flex-col gap-3 text-ink-soft text-sm">
      <p>
        The schedule fires from inside Kestrelbay while the app is running. It can't wake a sleeping machine
        on its own — your OS needs to be awake at the scheduled time.
      </p>
      {getDesktopBridge()?.platform === 'darwin' ? (
        <p>
          <strong className="font-medium text-ink">On macOS:</strong> open{' '}
          <Place>System Settings → Battery → Options</Place> and enable "Prevent automatic sleeping on power
          adapter when display is off." Keep your laptop plugged in. The lock screen is fine — locking your
          Mac doesn't pause background work, only system sleep does.
        </p>
      ) : (
        <p>
          <strong className="font-medium text-ink">On Windows:</strong> open{' '}
          <Place>Settings → System → Power & battery → Screen and sleep</Place> and set "When plugged in, put
          my device to sleep after" to <Place>Never</Place>. The lock screen is fine — locking your PC doesn't
          pause background work, only system sleep does.
        </p>
      )}
      <p className="text-ink-faint text-xs">
        Once the cycle fires, Kestrelbay automatically holds a wake-lock for ~30 minutes so the pipeline can
        finish even if something else would otherwise put the system to sleep.
      </p>
    </div>
  );
}

/**
 * Sets the name of a system setting apart from the sentence around it. It takes plain text only,
 * as `children` is typed as a string.
 */
function Place({ children }: { children: string }) {
  return <span className="font-medium text-ink">{children}</span>;
}
