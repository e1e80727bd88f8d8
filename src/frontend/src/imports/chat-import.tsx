/*
 * Guides the user through three steps: getting an export, handing it over, and using what was
 * imported. Files dropped here are sorted by `take` before anything is imported: documents are set
 * aside, unreadable files are refused, and an export from another service is held back until the
 * user confirms where it belongs. What remains goes to `importChatFiles`, and its course and
 * outcome come back through `useChatImport`. Both detours end by switching the chosen tab to where
 * the files went.
 */
import { useState } from 'react';
import { Button } from '#lib/ui/button.js';
import { Disclosure } from '#lib/ui/disclosure.js';
import { DropZone } from '#lib/ui/drop-zone.js';
import { Notice } from '#lib/ui/notice.js';
import { openView } from '#lib/window/navigation.js';
import { errorMessage } from '#shared/values/unknown-values.js';
import type { ChatService } from './chat-services.js';
import { useChosenTab } from './chosen-tab.js';
import { chooseDocuments, useChosenDocuments } from './documents/chosen-documents.js';
import { ExportFolder } from './export-folder.js';
import { ExportSourceHint } from './export-source-hint.js';
import { GuideStep } from './guide-step.js';
import { OutcomeNotice } from './outcome-notice.js';
import { importChatFiles } from './start-chat-import.js';
import { useChatImport } from './use-chat-import.js';
import { findExportOwner, findOtherFiles, findStrayDocuments } from './whose-export.js';

/** Leads from the page on which a service hands out its conversations to having them here. */
export function ChatImport({ service }: { service: ChatService }) {
  const { name, exportHelp, accept, fileHint, folder } = service;
  const { isRunning, outcome } = useChatImport(service);
  // This and the next two states are the answer to the files handed over last. `take` clears all
  // three first, so that no answer outlives its files.
  const [refusal, setRefusal] = useState<string | null>(null);
  // May be filled while the other files of the same batch are imported, refused or held back.
  const [documents, setDocuments] = useState<File[]>([]);
  // Keeps the files along with their owner, so that they can be imported from the notice without
  // being handed over again.
  const [strayed, setStrayed] = useState<{ files: File[]; owner: ChatService } | null>(null);

  const take = async (files: File[]) => {
    setRefusal(null);
    setStrayed(null);
    setDocuments([]);
    try {
      // Documents are picked out before the other checks, so that one among the exports does not
      // get the whole batch refused. Of two files where one is a document, that one is offered to
      // Documents and the other goes on.
      const documents = await findStrayDocuments(service, files);
      setDocuments(documents);
      // Compares by identity, so `findStrayDocuments` has to return the same `File` objects that
      // it was given.
      const exports = files.filter((file) => !documents.includes(file));
      const [first] = exports;
      // Nothing but documents was handed over, or nothing at all. Their notice, if any, is the
      // whole answer.
      if (!first) return;
      // A single unreadable file stops the batch, and nothing of it is imported. Only the first
      // such file is named.
      const [other] = findOtherFiles(service, exports);
      if (other) {
        setRefusal(
          `“${other.name}” cannot be read as an export from ${name}. Hand over the ZIP as it was downloaded.`,
        );
        return;
      }
      // Only the first file is asked for its owner; the others are taken to come from the same
      // service.
      const owner = await findExportOwner(first);
      // An export whose owner cannot be told is imported as this service's. Owners are compared by
      // identity, so the finder has to return the same `ChatService` object that was passed in as
      // a prop.
      if (owner && owner !== service) setStrayed({ files: exports, owner });
      else importChatFiles(service, exports);
    } catch (error) {
      // Catches what fails while the files are looked through. Documents found before the failure
      // keep their notice beside this one.
      setRefusal(errorMessage(error));
    }
  };

  // Imports under the owner and then switches to its tab, where that service's import is followed.
  const importWhereItBelongs = ({ files, owner }: NonNullable<typeof strayed>) => {
    importChatFiles(owner, files);
    useChosenTab.setState({ tab: owner.id });
  };

  // Adds to the documents already chosen instead of replacing them. `getState` reads them at the
  // moment of the click, so this component need not render again whenever they change.
  const addAsDocuments = () => {
    chooseDocuments([...useChosenDocuments.getState().files, ...documents]);
    useChosenTab.setState({ tab: 'documents' });
  };

  // What came of the last import would seem to be the answer to these files.
  const isRefused = refusal !== null || strayed !== null || documents.length > 0;
  // While an import from this service runs, the drop zone is disabled, so no second batch can be
  // dropped into it. The outcome of an earlier import comes back once none of the three answers is
  // left.
  return (
    <div>
      {outcome && !isRefused && (
        <OutcomeNotice
          outcome={outcome}
          action={
            <Button size="small" onClick={() => openView('converters', name)}>
              Read them
            </Button>
          }
        />
      )}
      <GuideStep n={1} title={`Get your export from ${name}`}>
        <ExportSourceHint {...exportHelp} />
      </GuideStep>
      <GuideStep n={2} title="Hand it over">
        <div className="flex flex-col gap-3">
          <DropZone
            label={
              isRunning ? `An import from ${name} is under way` : 'Drop the file here or click to browse'
            }
            hint={fileHint}
            accept={accept}
            isMultiple
            disabled={isRunning}
            onFiles={(files) => void take(files)}
          />
          {refusal && <Notice tone="bad">{refusal}</Notice>}
          {documents.length > 0 && (
            <Notice
              tone="warning"
              action={
                <Button size="small" onClick={addAsDocuments}>
                  Add {documents.length === 1 ? 'it' : 'them'} under Documents
                </Button>
              }
            >
              {documents.length === 1
                ? `“${documents[0]!.name}” is a document, and no export from ${name}.`
                : `${documents.length} files are no exports from ${name}.`}
            </Notice>
          )}
          {strayed && (
            <Notice
              tone="warning"
              action={
                <Button size="small" onClick={() => importWhereItBelongs(strayed)}>
                  Import it as {strayed.owner.name}’s
                </Button>
              }
            >
              This export comes from {strayed.owner.name}, not from {name}.
            </Notice>
          )}
          {folder && (
            <Disclosure title="Unpacked it already?">
              <ExportFolder service={service} isRunning={isRunning} />
            </Disclosure>
          )}
        </div>
      </GuideStep>
      <GuideStep n={3} title="Use what you have said" last>
        <p>
          Every model is told what matters from these conversations when you ask about it. You can read them,
          and go on with each, under{' '}
          <button type="button" className="text-ink underline" onClick={() => openView('converters')}>
            Converters
          </button>
          . Importing a newer export later adds only what is new.
        </p>
      </GuideStep>
    </div>
  );
}
