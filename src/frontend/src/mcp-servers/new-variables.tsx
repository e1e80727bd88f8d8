import { X } from 'lucide-react';
import { Button, IconButton } from '#lib/ui/button.js';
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
  const change = (index: number, fields: Partial<Variable>) =>
    onChange(variables.map((variable, at) => (at === index ? { ...variable, ...fields } : variable)));
  return (
    <fieldset className="flex flex-col gap-2">
      <legend className="mb-1.5 font-medium text-ink-soft text-sm">Environment Variables (optional)</legend>
      {variables.map(({ name, value }, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the fields keep nothing of their own, and names are still being typed
        <div key={index} className="flex items-center gap-2">
          <TextField
            label={`Name of variable ${index + 1}`}
            isLabelHidden
            placeholder="KEY"
            spellCheck={false}
            value={name}
            onChange={(event) => change(index, { name: event.target.value })}
            className="flex-1 [&_input]:font-mono"
          />
          <TextField
            label={`Value of variable ${index + 1}`}
            isLabelHidden
            placeholder="value"
            type={SECRET_VARIABLE.test(name) ? 'password' : 'text'}
            autoComplete="new-password"
            spellCheck={false}
            value={value}
            onChange={(event) => change(index, { value: event.target.value })}
            className="flex-1"
          />
          <IconButton
            label={`Remove variable ${index + 1}`}
            onClick={() => onChange(variables.filter((_, at) => at !== index))}
          >
            <X />
          </IconButton>
        </div>
      ))}
      <Button
        size="small"
        className="self-start"
        onClick={() => onChange([...variables, { name: '', value: '' }])}
      >
        + Add variable
      </Button>
      <p className="text-ink-faint text-xs">
        Keys matching API/KEY/SECRET/TOKEN/PASSWORD are encrypted at rest.
      </p>
    </fieldset>
  );
}
