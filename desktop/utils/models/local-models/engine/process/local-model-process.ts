import { serveEngine } from './serve-engine.js';

// A process of its own, started by `startEngine`: a damaged model may end it, or keep it busy for ever.
serveEngine(process);
