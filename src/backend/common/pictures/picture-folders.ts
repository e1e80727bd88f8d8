/** Where imports put pictures aside: beside the memories, with a folder for each service. */
export const IMPORTED_PICTURES = 'imported-media';

/**
 * Pictures of deleted projects and books that pages, pieces of writing or canvases still show: in a folder for each project,
 * under the same paths as there. The texts stay as they are, and so do their earlier versions.
 */
export const KEPT_PICTURES = 'files/kept-pictures';
