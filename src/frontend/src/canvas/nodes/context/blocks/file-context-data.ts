import type { NodeData } from '#shared/graph/graph-records.js';
import type { CsvPreview } from '../../preview/csv-preview.js';

export type FileContextData = NodeData & {
  /** Relative to the workspace of the project. */
  filePath?: string;
  fileName?: string;
  fileSize?: number;
  /** As the user knows it, such as "PDF". */
  fileType?: string;
  contentType?: string;
  /** The beginning of the file. A node that has one does not read the file again. */
  contentPreview?: string;
  csvPreview?: CsvPreview | null;
  /** Why models are not given the whole file. */
  shortfall?: string;
  errorMessage?: string | null;
  isCollapsed?: boolean;
};
