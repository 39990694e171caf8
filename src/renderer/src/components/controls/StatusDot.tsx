/*
 * Draws a round dot; its colour and glow are inline, so changing them needs no new class.
 */
import Box from '@mui/material/Box'

export function StatusDot({ color, size, glow }: { color: string; size: number; glow?: boolean }) {
  return (
    <Box
      component="span"
      sx={{ flexShrink: 0, width: size, height: size, borderRadius: '50%' }}
      style={{ background: color, boxShadow: glow ? `0 0 6px ${color}` : undefined }}
    />
  )
}
