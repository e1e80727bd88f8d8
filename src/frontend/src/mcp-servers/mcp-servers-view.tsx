/*
 * Lists the built-in server, the user's servers and the faulty ones, and leads to the two ways of
 * getting a new one. `useMcpServers` supplies the lists and `useRescan` the scan; the state kept
 * here only says which dialog or screen is open. The builder takes the place of the whole screen,
 * while the add dialog lies within it.
 */
import { useState } from 'react';
import { SunLoadingOverlay } from '#lib/sun/sun-loading-overlay.js';
import { Button } from '#lib/ui/button.js';
import { More } from '#lib/ui/more.js';
import { Screen } from '#lib/ui/screen.js';
import { ErrorState, LoadingState } from '#lib/ui/states.js';
import { showToast } from '#lib/window/toast.js';
import { AddServerDialog } from './add-server-dialog.js';
import { BuiltInCard } from './built-in-card.js';
import { FaultyServerCard } from './faulty-server-card.js';
import { McpServerBuilderView } from './mcp-server-builder-view.js';
import { NoServers } from './no-servers.js';
import type { NewTransport } from './transport-choice.js';
import { reloadServers, useMcpServers } from './use-mcp-servers.js';
import { useRescan } from './use-rescan.js';
import { UserServerCard } from './user-server-card.js';

export function McpServersView() {
  // `servers` can be missing, which is not the same as empty: only a missing list shows the
  // loading state, so a later reload leaves the cards in place.
  const { builtIn, servers, faulty, error, isLoading } = useMcpServers();
  const { isScanning, rescan } = useRescan();
  const [isAdding, setIsAdding] = useState(false);
  const [isBuilding, setIsBuilding] = useState(false);
  // Kept here and not in the dialog, which is unmounted when it closes: the chosen transport is
  // still there when it is opened again.
  const [transport, setTransport] = useState<NewTransport>('command');

  // The dialog goes first, so that it does not lie there during the scan. The message waits for
  // `rescan`, by which new servers are found, and so comes after it.
  const showCreated = async (message: string) => {
    setIsAdding(false);
    await rescan();
    showToast(message, 3500, 'success');
  };

  // This return must stay below all hooks: React needs the same hooks in the same order whether
  // the builder is shown or not.
  if (isBuilding) {
    const close = () => {
      setIsBuilding(false);
      // The builder may have made a server meanwhile, so the list is read again. Nothing waits for
      // it: the old list may show until the new one is there.
      void reloadServers();
    };
    return <McpServerBuilderView onBack={close} />;
  }
  // “No servers” needs both lists to be empty: with no usable server but one faulty, only the card
  // of the faulty one shows. An error does not hide the cards either, as each part has its own
  // condition.
  return (
    <Screen
      title="MCP Servers"
      description="Small programs that let your models do more."
      actions={
        <>
          <Button title="Say what it shall do, and a model writes it" onClick={() => setIsBuilding(true)}>
            MCP Server Builder
          </Button>
          <Button look="primary" onClick={() => setIsAdding(true)}>
            Add Server
          </Button>
          <Button
            look="quiet"
            title="Finds new servers, and starts those again that are enabled"
            disabled={isLoading || isScanning}
            onClick={rescan}
          >
            {isLoading || isScanning ? 'Scanning...' : 'Rescan & Restart'}
          </Button>
        </>
      }
    >
      {builtIn && <BuiltInCard {...builtIn} />}
      {error && (
        <ErrorState title="Your servers could not be listed" message={error} onRetry={reloadServers} />
      )}
      {!servers && isLoading && <LoadingState label="Loading servers..." />}
      {servers?.length === 0 && faulty.length === 0 && <NoServers />}
      {servers?.map((server) => (
        // Two folders may hold a server of the same id.
        <UserServerCard key={server.path} server={server} />
      ))}
      {faulty.map((server) => (
        <FaultyServerCard key={server.path} server={server} />
      ))}
      <More label="What an enabled server may do">
        Third-party MCP servers only run once you enable them. An enabled server runs as a program on your
        computer with your user account's access — Kestrelbay limits what it inherits from the app, but it is
        not a sandbox. Enable only servers you trust. If a server changes what it runs, it is disabled until
        you enable it again.
      </More>
      {isAdding && (
        <AddServerDialog
          transport={transport}
          onTransportChange={setTransport}
          onClose={() => setIsAdding(false)}
          onCreated={showCreated}
        />
      )}
      {isScanning && (
        <SunLoadingOverlay
          label="MCP server manifests scanning"
          message="Scanning MCP manifests..."
          size={140}
        />
      )}
    </Screen>
  );
}
