/*
 * Draws an address as a QR code in SVG, with the same address as selectable text below.
 */
import { styled } from '@mui/material/styles'
import encodeQR from 'qr'
import { useMemo } from 'react'

/** An address to type, or to read with a tablet's camera. */
export function QrAddress({ address }: { address: string }) {
  // Encoding is repeated only when the address changes.
  const modules = useMemo(() => encodeQR(address, 'raw', { ecc: 'medium', border: 1 }), [address])
  // Each black module becomes a unit square in one shared path: column 3, row 2 gives M3
  // 2h1v1h-1z. White modules add nothing.
  const black = modules.flatMap((row, y) => row.flatMap((isBlack, x) => (isBlack ? `M${x} ${y}h1v1h-1z` : [])))
  return (
    <Code>
      <svg
        role="img"
        aria-label={`QR code for ${address}`}
        viewBox={`0 0 ${modules.length} ${modules.length}`}
        shapeRendering="crispEdges"
      >
        <path fill="#fff" d={`M0 0h${modules.length}v${modules.length}h-${modules.length}z`} />
        <path fill="#000" d={black.join('')} />
      </svg>
      <b>{address}</b>
    </Code>
  )
}

const Code = styled('div')({
  '& svg': { display: 'block', width: 168, height: 168, marginBottom: 8 },
  '& b': { font: '600 14px/1.5 var(--cv-mono)', overflowWrap: 'anywhere', userSelect: 'text' },
})
