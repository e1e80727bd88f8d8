/*
 * Collects the client ID of the user's own X app and starts the sign-in with it. Submitting the
 * form posts the ID to the server, which answers with the address of a consent page, and that page
 * opens outside this window. The answer to the consent goes to the callback address on the local
 * server, not to this component, so all it does afterwards is show a waiting text. It leaves the
 * screen when `XAccount` sees a connected status and puts the account in its place.
 */
import { type FormEvent, useState } from 'react';
import { useKeptText } from '#lib/forms/use-form.js';
import { sendJson } from '#lib/server/api.js';
import { useAttempts } from '#lib/server/use-attempts.js';
import { useSettings } from '#lib/settings/settings.js';
import { Button } from '#lib/ui/button.js';
import { Card } from '#lib/ui/card.js';
import { Code } from '#lib/ui/code.js';
import { CopyButton } from '#lib/ui/copy-button.js';
import { TextField } from '#lib/ui/field.js';
import { WebLink } from '#lib/ui/web-link.js';
import { openExternalLink } from '#lib/window/open-external-link.js';
import type { TwitterAuthorization } from '#shared/imports/twitter-import.js';
import { X_PATH } from './x-imports.js';

/** Sends the user to X, where they allow Kestrelbay to read. X demands a developer app for it. */
export function ConnectX() {
  const { data: settings } = useSettings();
  const [clientId, setClientId] = useKeptText('x-client-id');
  // Nothing here sets it back to false. While it is true, the button reads “Open X again” and a
  // further submit asks the server for a fresh address.
  const [isWaiting, setIsWaiting] = useState(false);
  const [error, setError] = useState<string | null>(null);
  const { attempt, isRunning } = useAttempts(setError);
  // The port comes from the settings, and 8765 stands in until they have loaded. X compares this
  // address with the one registered in the app, so its path has to stay the one that the server
  // answers.
  const callback = `http://127.0.0.1:${settings?.serverPort ?? 8765}${X_PATH}/oauth/callback`;

  const connect = async (event: FormEvent) => {
    // Without this the browser would submit the form itself and load the page anew.
    event.preventDefault();
    await attempt({ otherwise: 'X was not connected' }, async () => {
      const { authUrl } = await sendJson<TwitterAuthorization>('POST', `${X_PATH}/oauth/start`, { clientId });
      openExternalLink(authUrl);
      // Comes last, so that a failed start leaves the form as it was, with the error at the field.
      setIsWaiting(true);
    });
  };

  return (
    <Card
      title="Connect your X account"
      description="Kestrelbay can then read your newest tweets, but never post. X charges your developer account a little for each tweet that is read."
    >
      <form onSubmit={connect} className="flex flex-col gap-4">
        <ol className="flex list-decimal flex-col gap-2 pl-5">
          <li>
            Create an app in the{' '}
            <WebLink address="https://developer.x.com/en/portal/dashboard">developer portal of X</WebLink>. As
            its type choose “Native App”.
          </li>
          <li>
            Give it this callback address: <Code>{callback}</Code> <CopyButton text={callback} />
          </li>
          <li>Copy its client ID and enter it here.</li>
        </ol>
        <div className="flex flex-wrap items-start gap-2">
          <TextField
            label="Client ID"
            isLabelHidden
            placeholder="Client ID"
            spellCheck={false}
            autoComplete="off"
            className="min-w-64 flex-1"
            error={error}
            value={clientId}
            onChange={({ target }) => setClientId(target.value)}
          />
          <Button type="submit" className="h-9!" disabled={!clientId.trim()} isBusy={isRunning()}>
            {isWaiting ? 'Open X again' : 'Connect'}
          </Button>
        </div>
        {isWaiting && (
          <p role="status">Allow the access in your browser. This page notices by itself when you have.</p>
        )}
      </form>
    </Card>
  );
}
