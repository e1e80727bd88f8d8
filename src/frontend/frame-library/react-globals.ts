import React from 'react';
import ReactDOM from 'react-dom';
import { createRoot } from 'react-dom/client';

// What the user's own nodes are drawn with. Their frames can load plain scripts only.
Object.assign(globalThis, { React, ReactDOM: { ...ReactDOM, createRoot } });
