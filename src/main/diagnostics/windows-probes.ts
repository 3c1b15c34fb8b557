/**
 * What Windows is asked after a failure, as fixed texts: paths and ids reach them through the environment only.
 * No double quotes, which would be lost on the way to PowerShell.
 */

/**
 * Events name files by device volume, callers by drive letter: both are compared below the volume. The folder's
 * final backslash keeps a neighbour with a longer name out.
 */
export const TRUST_PROBE = String.raw`
$ErrorActionPreference = 'SilentlyContinue'
[Console]::OutputEncoding = [Text.Encoding]::UTF8
function Below([string]$path) {
  $path.Replace('/', '\') -replace '^\\\\[?.]\\', '' -replace '^\\Device\\HarddiskVolume\d+', '' -replace '^[A-Za-z]:', ''
}
$program = Below $env:OD_PROBE_PROGRAM
$root = (Below $env:OD_PROBE_RUNTIME).TrimEnd('\')
$since = (Get-Date).AddMinutes(-10)
$blocked = @(Get-WinEvent -MaxEvents 200 -FilterHashtable @{ LogName = 'Microsoft-Windows-CodeIntegrity/Operational'; Id = 3077; StartTime = $since } | ForEach-Object {
  $file = Below $_.Properties[1].Value
  $inside = $root -and $file.StartsWith($root + '\', [StringComparison]::OrdinalIgnoreCase)
  if ($inside -or ($program -and $file -ieq $program)) { $file.Split('\')[-1] }
})
$antivirus = @(Get-CimInstance -Namespace root/SecurityCenter2 -ClassName AntiVirusProduct -OperationTimeoutSec 2 | ForEach-Object { $_.displayName })
$signature = $null
if ($env:OD_PROBE_PROGRAM) { $signature = [string](Get-AuthenticodeSignature -LiteralPath $env:OD_PROBE_PROGRAM).Status }
@{ blocked = $blocked; antivirus = $antivirus; signature = $signature } | ConvertTo-Json -Compress
`;

/** Windows uses process ids again, so only events since the launch count. */
export const FAULT_PROBE = String.raw`
$ErrorActionPreference = 'SilentlyContinue'
[Console]::OutputEncoding = [Text.Encoding]::UTF8
$since = [DateTimeOffset]::FromUnixTimeMilliseconds([long]$env:OD_PROBE_SINCE_MS).LocalDateTime
Get-WinEvent -MaxEvents 50 -FilterHashtable @{ LogName = 'Application'; ProviderName = 'Application Error'; Id = 1000; StartTime = $since } | Where-Object {
  $id = [string]$_.Properties[8].Value
  $number = if ($id -like '0x*') { [Convert]::ToInt64($id, 16) } else { [long]$id }
  $number -eq [long]$env:OD_PROBE_PID
} | Select-Object -First 1 | ForEach-Object {
  @{ module = [string]$_.Properties[3].Value; version = [string]$_.Properties[4].Value; offset = [string]$_.Properties[7].Value } | ConvertTo-Json -Compress
}
`;
