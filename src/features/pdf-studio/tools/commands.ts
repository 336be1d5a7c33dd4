/*
 * Publishes the studio's tool and annotation actions as named commands. The module declaration
 * merges their signatures into the shared `Commands` interface, and the register function supplies
 * the implementations, most of them handed over directly from the modules that own them.
 */
import { registerCommands } from '#ui/commands';
import { clearMeasurements, clearPage, deleteSelection } from '../annotations/actions';
import { exportSchedule } from '../annotations/schedule';
import { currentDocument } from '../document/state';
import { loadCustomFontFile } from '../fonts/custom-fonts';
import type { ToolId } from './catalog';
import { escapeTool, toggleTool, toolCancel, toolDone, toolOff, toolRewind } from './session';
import { setTool } from './switching';

declare module '#ui/commands' {
  interface Commands {
    tool(id: ToolId): void;
    /** Picks a tool, or turns it off when it is the one in hand. */
    eToggleTool(id: ToolId): void;
    measure(): void;
    editText(): void;
    edToolDone(): Promise<number>;
    edToolCancel(): boolean;
    edToolRewind(): boolean;
    edToolOff(): void;
    eEscape(): void;
    eDeleteAnn(): boolean;
    hasAnnSel(): boolean;
    eClearPage(): void;
    clearMeasure(): void;
    eExportFai(): Promise<void>;
    eLoadFont(): Promise<void>;
  }
}

/**
 * Importing the module registers nothing; the names are supplied only when this runs. A new
 * command needs its signature above as well as its entry here.
 */
export function registerToolCommands(): void {
  registerCommands({
    tool: setTool,
    eToggleTool: toggleTool,
    measure: () => setTool('measure'),
    editText: () => setTool('edittext'),
    edToolDone: toolDone,
    edToolCancel: toolCancel,
    edToolRewind: toolRewind,
    edToolOff: toolOff,
    eEscape: escapeTool,
    eDeleteAnn: deleteSelection,
    // Looks the document up on each call, so the answer follows whichever document is current
    // then.
    hasAnnSel: () => currentDocument().sel !== null,
    eClearPage: clearPage,
    clearMeasure: clearMeasurements,
    eExportFai: exportSchedule,
    eLoadFont: loadCustomFontFile,
  });
}
