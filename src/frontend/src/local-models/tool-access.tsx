/*
 * Lets the user pick the tools for local models, up to the limit that comes with the selection. A
 * click on a checkbox and the button for the defaults both end in `save`, which turns a list of
 * names into the change to show and the request to send. The full set of enabled names is sent
 * each time, not the single tool that changed.
 */
import { sendJson } from '#lib/server/api.js';
import { saveShown } from '#lib/server/save-shown.js';
import { attempt } from '#lib/server/use-attempts.js';
import { Button } from '#lib/ui/button.js';
import { Checkbox } from '#lib/ui/checkbox.js';
import { classNames } from '#lib/ui/class-names.js';
import { showToast } from '#lib/window/toast.js';
import { nameTool } from '#lib/words/name-tool.js';
import type { LocalModelTools } from '#shared/models/local-models.js';
import { OptionRow } from './option-row.js';
import { TOOLS_PATH } from './use-local-models.js';

/** A tool that there is not: an empty choice would stand for the usual ones. */
const NO_TOOL = 'none';

/** Which tools local models may call. */
export function ToolAccess({ selection }: { selection: LocalModelTools }) {
  const { tools, maxTools, defaults } = selection;
  const enabled = tools.filter((tool) => tool.enabled).map(({ name }) => name);
  // Counts as full above the limit too. Then unchecked boxes are disabled while checked ones can
  // still be cleared, which is the way back below it.
  const isFull = enabled.length >= maxTools;

  const save = (names: string[], failure: string) => {
    // Shown at once for the whole list. It is built from `names` and not from `chosen`, so the
    // placeholder for an empty choice goes to the server only.
    const changed = { tools: tools.map((tool) => ({ ...tool, enabled: names.includes(tool.name) })) };
    const chosen = names.length > 0 ? names : [NO_TOOL];
    return attempt(failure, () =>
      saveShown<LocalModelTools>(TOOLS_PATH, changed, () => sendJson('POST', TOOLS_PATH, { tools: chosen })),
    );
  };

  const flip = (name: string) => {
    // Turns round the answer for one tool and keeps the others. With a and c enabled, flipping b
    // gives a, b, c, and flipping a gives c.
    const isChosen = (tool: string) => enabled.includes(tool) !== (tool === name);
    void save(tools.map((tool) => tool.name).filter(isChosen), 'Failed to save tool selection');
  };
  const reset = async () => {
    // Told only if `attempt` comes back with something truthy, so a failed reset does not also
    // announce success.
    if (await save(defaults, 'Failed to reset tools')) showToast('Reset to default tools', 4000, 'success');
  };

  return (
    <OptionRow
      title="Tool Access"
      description={
        <span className={classNames('tabular-nums', isFull && 'text-sun')}>
          {enabled.length} / {maxTools} tools enabled
        </span>
      }
    >
      <div className="mb-4 flex items-start justify-between gap-6">
        <p className="text-ink-faint text-sm">
          Choose which tools local models can use during chat. Fewer tools = faster, more reliable responses.
          {isFull && ' Maximum reached — disable a tool to enable another.'}
        </p>
        <Button title="Reset to defaults" size="small" onClick={reset}>
          Defaults
        </Button>
      </div>
      <div className="grid grid-cols-2 gap-x-8 gap-y-3">
        {tools.map(({ name, description, enabled }) => (
          <Checkbox
            key={name}
            label={<span title={name}>{nameTool(name)}</span>}
            hint={description}
            isChecked={enabled}
            disabled={isFull && !enabled}
            onChange={() => flip(name)}
          />
        ))}
      </div>
    </OptionRow>
  );
}
