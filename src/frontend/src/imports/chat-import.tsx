import { useState } from 'react';
import { errorMessage } from '../../../shared/unknown-values.js';
import { openView } from '../lib/navigation.js';
import { Button } from '../lib/ui/button.js';
import { Disclosure } from '../lib/ui/disclosure.js';
import { DropZone } from '../lib/ui/drop-zone.js';
import { Notice } from '../lib/ui/notice.js';
import type { ChatService } from './chat-services.js';
import { ExportFolder } from './export-folder.js';
import { ExportSourceHint } from './export-source-hint.js';
import { GuideStep } from './guide-step.js';
import { OutcomeNotice } from './outcome-notice.js';
import { importChatFiles } from './start-chat-import.js';
import { useChatImport } from './use-chat-import.js';

/** Leads from the page on which a service hands out its conversations to having them here. */
export function ChatImport({ service }: { service: ChatService }) {
  const { name, exportHelp, accept, fileHint, folder } = service;
  const { isRunning, outcome } = useChatImport(service);
  const [refusal, setRefusal] = useState<string | null>(null);

  const take = (files: File[]) => {
    setRefusal(null);
    try {
      importChatFiles(service, files);
    } catch (error) {
      setRefusal(errorMessage(error));
    }
  };

  return (
    <div>
      {outcome && (
        <OutcomeNotice
          outcome={outcome}
          action={
            <Button size="small" onClick={() => openView('converters')}>
              Open as projects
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
            onFiles={take}
          />
          {refusal && <Notice tone="bad">{refusal}</Notice>}
          {folder && (
            <Disclosure title="Unpacked it already?">
              <ExportFolder service={service} isRunning={isRunning} />
            </Disclosure>
          )}
        </div>
      </GuideStep>
      <GuideStep n={3} title="Use what you have said" last>
        <p>
          Every model is told what matters from these conversations when you ask about it. To read one, or to
          go on with it, make a project of it under{' '}
          <button type="button" className="text-ink underline" onClick={() => openView('converters')}>
            Converters
          </button>
          . Importing a newer export later adds only what is new.
        </p>
      </GuideStep>
    </div>
  );
}
