import { Button } from '#lib/ui/button.js';
import { classNames } from '#lib/ui/class-names.js';
import { SubjectItem, SubjectName } from '#lib/ui/subject.js';
import type { ServiceStatus } from '#shared/models/provider-health.js';
import { KeyEditor } from './key-editor.js';
import { StatusDot } from './status-dot.js';
import { useKey } from './use-key.js';

export function ServiceKeyRow({ id, service }: { id: string; service: ServiceStatus }) {
  const { name, hasKey, isKeyUnreadable, keyPreview, keyPrefix, enables } = service;
  const key = useKey(id, service);

  return (
    <SubjectItem
      className={classNames(
        'grid items-center gap-8',
        key.isEditing ? 'grid-cols-2' : 'grid-cols-[minmax(0,1fr)_auto]',
      )}
    >
      <div className="flex items-start gap-2.5">
        <span className="mt-1.5 flex">
          <StatusDot hasKey={hasKey} isKeyUnreadable={isKeyUnreadable} />
        </span>
        <div>
          <h3 className="font-medium text-sm">
            <SubjectName>{name}</SubjectName>
          </h3>
          <p className="mt-0.5 text-ink-faint text-sm">{enables}</p>
        </div>
      </div>
      {key.isEditing ? (
        <KeyEditor
          form={key.form}
          serviceName={name}
          keyPrefix={keyPrefix}
          isSaving={key.isSaving}
          error={key.error}
          onSave={key.save}
          onCancel={key.stopEditing}
        />
      ) : (
        <div className="flex items-center justify-end gap-3">
          {key.isJustSaved && <span className="text-good text-sm">Saved</span>}
          {isKeyUnreadable && (
            <span className="text-sm text-sun">The stored key cannot be read at the moment.</span>
          )}
          {hasKey && <code className="font-mono text-ink-soft text-sm">{keyPreview}</code>}
          <Button size="small" onClick={key.startEditing}>
            {hasKey ? 'Change' : 'Add key'}
          </Button>
        </div>
      )}
    </SubjectItem>
  );
}
