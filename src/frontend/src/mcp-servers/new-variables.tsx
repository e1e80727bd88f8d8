/*
 * Edits the variables of a server that does not exist yet, as rows of name and value. The rows
 * belong to the caller: `EntryList` adds, changes and removes, and each new list goes up through
 * `onChange`. Blank or repeated names are allowed here; `toCommandRequest` settles them later.
 */
import { EntryList } from '#lib/ui/entry-list.js';
import { TextField } from '#lib/ui/field.js';
import { SECRET_VARIABLE } from '#shared/agents/mcp-servers.js';
import type { NewCommandServer } from './new-server.js';

type Variable = NewCommandServer['variables'][number];

export function NewVariables({
  variables,
  onChange,
}: {
  variables: Variable[];
  onChange: (variables: Variable[]) => void;
}) {
  // The type of a value field follows from the name beside it at each render, so a value typed
  // openly is hidden as soon as its name fits `SECRET_VARIABLE`. For messages a row goes by its
  // name; one with only a value gets a fixed phrase, and an untouched one an empty text.
  return (
    <fieldset className="flex flex-col gap-2">
      <legend className="mb-1.5 font-medium text-ink-soft text-sm">Environment Variables (optional)</legend>
      <EntryList
        noun="variable"
        addLabel="Add variable"
        entries={variables}
        onChange={onChange}
        blank={{ name: '', value: '' }}
        // The value may be a password, which no message shows.
        nameOf={({ name, value }) => name || (value && 'A value without a name')}
      >
        {(variable, change, number) => (
          <>
            <TextField
              label={`Name of variable ${number}`}
              isLabelHidden
              placeholder="KEY"
              spellCheck={false}
              value={variable.name}
              onChange={({ target }) => change({ ...variable, name: target.value })}
              className="flex-1 [&_input]:font-mono"
            />
            <TextField
              label={`Value of variable ${number}`}
              isLabelHidden
              placeholder="value"
              type={SECRET_VARIABLE.test(variable.name) ? 'password' : 'text'}
              autoComplete="new-password"
              spellCheck={false}
              value={variable.value}
              onChange={({ target }) => change({ ...variable, value: target.value })}
              className="flex-1"
            />
          </>
        )}
      </EntryList>
      <p className="text-ink-faint text-xs">
        Keys matching API/KEY/SECRET/TOKEN/PASSWORD are encrypted at rest.
      </p>
    </fieldset>
  );
}
