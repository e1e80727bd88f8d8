/** Why a tool could not do its work, in words for the model. Of any other error, the model is told which tool it befell. */
export class ToolError extends Error {}
