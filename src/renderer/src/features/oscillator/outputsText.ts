export const outputsText = (count: number): string => `${count} ${count === 1 ? 'output' : 'outputs'}`
