/** Switches one after the other, since two quick ones could leave a server that nobody knows of. */
export function createServerSwitch(turn: (isOn: boolean) => Promise<void>): (isOn: boolean) => Promise<void> {
  let switching: Promise<void> = Promise.resolve();
  return (isOn) => {
    const switched = switching.then(() => turn(isOn));
    switching = switched.catch(() => {});
    return switched;
  };
}
