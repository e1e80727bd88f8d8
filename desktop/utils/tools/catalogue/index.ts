export { createToolCatalogue } from './tool-catalogue.js';
export { createToolExecutor } from './tool-executor.js';
