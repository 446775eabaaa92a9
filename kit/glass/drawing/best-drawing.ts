import type { GlassDrawing } from '../scope.tsx'

let best: GlassDrawing | undefined

/** Refraction where the browser can bend a backdrop, and has a graphics processor to do it with. */
export function bestDrawing(): GlassDrawing {
  best ??= bendsBackdrops() && !drawsInSoftware() ? 'refraction' : 'frost'
  return best
}

/** Other engines accept an SVG filter as a backdrop's and then draw nothing, so `CSS.supports` can't tell. */
function bendsBackdrops(): boolean {
  return /Chrome\/\d/.test(navigator.userAgent)
}

function drawsInSoftware(): boolean {
  const gl = document.createElement('canvas').getContext('webgl')
  if (!gl) return true
  const names = gl.getExtension('WEBGL_debug_renderer_info')
  const renderer = String(gl.getParameter(names?.UNMASKED_RENDERER_WEBGL ?? gl.RENDERER))
  gl.getExtension('WEBGL_lose_context')?.loseContext()
  return /swiftshader|llvmpipe|softpipe|software|basic render/i.test(renderer)
}
