import { Column } from '../../ui/column';
import { ListCard, ListRow } from '../../ui/list-row';
import { becomeDevice, chosenDevice, playedDevices } from './devices';

/** Lets a developer choose what the browser plays. */
export function DevicesPage() {
  const chosen = chosenDevice();
  const devices = [
    ['browser', 'This browser'] as const,
    ...Object.entries(playedDevices).map(([name, { title }]) => [name, title] as const),
  ];
  return (
    <Column>
      <h1>Which device should this be?</h1>
      <ListCard>
        {devices.map(([name, title]) => (
          <ListRow
            key={name}
            icon="phone"
            title={title}
            value={title === (chosen?.title ?? 'This browser') && 'now'}
            onClick={() => void becomeDevice(name)}
          />
        ))}
      </ListCard>
    </Column>
  );
}
