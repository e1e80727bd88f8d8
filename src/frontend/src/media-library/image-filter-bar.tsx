/*
 * Draws the search field and the type and project selects above a set of images. It keeps no
 * state: each change hands the parent a whole new filter, copied from the current one with the
 * changed part replaced. The choices are gathered from the images passed in, plus whatever the
 * filter already holds.
 */
import { TextField } from '#lib/ui/field.js';
import { Select } from '#lib/ui/select.js';
import type { MediaLibraryImage } from '#shared/projects/media-library.js';
import { ALL, type MediaFilter } from './media-image.js';
import { describeMediaType } from './media-types.js';

type ImageFilterBarProps = {
  images: MediaLibraryImage[];
  filter: MediaFilter;
  onChange: (filter: MediaFilter) => void;
};

export function ImageFilterBar({ images, filter, onChange }: ImageFilterBarProps) {
  const types = new Set(images.map(({ type }) => type));
  // One entry per project id, however many images share it. Projects of the same name stay apart;
  // if one id comes with two names, the later one is shown.
  const projects = new Map(images.map(({ projectId, projectName }) => [projectId, projectName]));
  // A choice of last time stays in sight, even if no image fits it any more: else it could not be taken back.
  if (filter.type !== ALL) types.add(filter.type);
  // The name travels in the filter for this case, as no image is left to supply it. For "All
  // projects" the lookup in `onChange` finds no name, so `projectName` is undefined and nothing is
  // added here.
  if (filter.projectName && !projects.has(filter.projectId))
    projects.set(filter.projectId, filter.projectName);
  return (
    <div className="mb-4 flex gap-2">
      <TextField
        label="Search"
        isLabelHidden
        type="search"
        placeholder="Search by filename…"
        className="flex-1"
        value={filter.search}
        onChange={({ target }) => onChange({ ...filter, search: target.value })}
      />
      <Select
        label="Type"
        isLabelHidden
        className="w-40"
        value={filter.type}
        options={[
          { value: ALL, label: 'All types' },
          ...[...types].map((type) => ({ value: type, label: describeMediaType(type).label })),
        ]}
        onChange={(type) => onChange({ ...filter, type })}
      />
      {projects.size > 1 && (
        <Select
          label="Project"
          isLabelHidden
          className="w-52"
          value={filter.projectId}
          options={[
            { value: ALL, label: 'All projects' },
            ...[...projects].map(([value, label]) => ({ value, label })),
          ]}
          onChange={(projectId) => onChange({ ...filter, projectId, projectName: projects.get(projectId) })}
        />
      )}
    </div>
  );
}
