/*
 * Maps the frame's command names to functions and registers them with the shared command system.
 * The same object supplies the types, so a name added to it is known to the compiler as well.
 */
import { native } from '#platform/native';
import { registerCommands } from '#ui/commands';
import { showAbout } from './about/about';
import { showTerms } from './about/licences';
import { checkForUpdates } from './about/update-check';
import { toggleFullScreen } from './full-screen';
import { showQuickGuideModal } from './guide/guide';

const commands = {
  quickGuide: showQuickGuideModal,
  about: showAbout,
  licences: showTerms,
  checkUpdate: checkForUpdates,
  fullScreen: toggleFullScreen,
  /** The shell asks first when there is unsaved work. */
  quit: () => native.quit(),
};

type FrameCommands = typeof commands;

/**
 * Merges these names and their signatures into the shared Commands interface, so that the names
 * and the functions cannot drift apart.
 */
declare module '#ui/commands' {
  interface Commands extends FrameCommands {}
}

/**
 * initFrame calls this before it mounts the top bar, so the commands are registered by the time
 * the bar is first drawn.
 */
export function registerFrameCommands(): void {
  registerCommands(commands);
}
