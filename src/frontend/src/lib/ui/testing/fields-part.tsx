import { Gauge, Telescope } from 'lucide-react';
import { useState } from 'react';
import { Card } from '../card.js';
import { Choice } from '../choice.js';
import { ChoiceCards } from '../choice-cards.js';
import { DropZone } from '../drop-zone.js';
import { EntryList } from '../entry-list.js';
import { TextField } from '../field.js';
import { MultiChoice } from '../multi-choice.js';
import { readPartialDate } from '../partial-date.js';
import { PartialDateField } from '../partial-date-field.js';
import { Screen } from '../screen.js';
import { SearchField } from '../search-field.js';
import { TagInput } from '../tag-input.js';
import { ToastList } from '../toast-list.js';

export function FieldsPart() {
  const [text, setText] = useState('');
  const [tags, setTags] = useState(['tide tables', 'Rechtsschutzversicherungsgesellschaften', '记忆']);
  const [stops, setStops] = useState(['Bergen']);
  const [cadence, setCadence] = useState('daily');
  const [date, setDate] = useState(readPartialDate('2019-03', 'month'));
  const [parts, setParts] = useState(['memories', 'notebooks']);
  const [mode, setMode] = useState('quick');
  const [files, setFiles] = useState<string[]>([]);
  return (
    <Screen title="Fields" description="For writing, choosing and handing over files.">
      <Card title="Choosing">
        <div className="flex flex-col gap-5">
          <SearchField label="Search memories" value={text} onChange={setText} />
          <Choice
            label="Back up"
            options={['daily', 'weekly', 'never'].map((value) => ({ value, label: value }))}
            value={cadence}
            onChange={setCadence}
          />
          <PartialDateField label="When it happened" value={date} onChange={setDate} />
          <MultiChoice
            label="Include"
            options={['projects', 'memories', 'notebooks', 'settings', 'profile'].map((value) => ({
              value,
              label: value,
            }))}
            values={parts}
            onChange={setParts}
          />
          <ChoiceCards
            label="How much to read"
            options={[
              { value: 'quick', label: 'Quick', detail: 'The newest 200 memories', icon: <Gauge /> },
              { value: 'full', label: 'Full', detail: 'All of them, for some minutes', icon: <Telescope /> },
            ]}
            value={mode}
            onChange={setMode}
          />
          <TagInput
            label="Keywords"
            tags={tags}
            onChange={setTags}
            maxTags={5}
            hint="Five at most. A comma or Enter ends each."
          />
          <EntryList
            noun="stop"
            addLabel="Add a stop"
            entries={stops}
            onChange={setStops}
            blank=""
            nameOf={(stop) => stop}
          >
            {(stop, change, number) => (
              <TextField
                label={`Stop ${number}`}
                isLabelHidden
                className="flex-1"
                value={stop}
                onChange={({ target }) => change(target.value)}
              />
            )}
          </EntryList>
        </div>
      </Card>
      <DropZone
        label="Drop a file or click to browse"
        hint={files.join(', ') || 'PDF, DOCX, TXT or MD, up to 25 MB'}
        isMultiple
        onFiles={(chosen) => setFiles(chosen.map(({ name }) => name))}
      />
      <ToastList />
    </Screen>
  );
}
