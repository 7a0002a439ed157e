@echo off
rem Builds and starts the game. "play --help" lists what it takes.
setlocal
cd /d "%~dp0"
set DOTNET_NOLOGO=1
set DOTNET_CLI_TELEMETRY_OPTOUT=1

set text=scripts\texts\no-sdk.txt
for /f "delims=." %%v in ('dotnet --list-sdks 2^>nul') do if %%v==10 set text=
if defined text goto tell

echo Building the game ...
rem Packages may all be here already; if not, it would try for minutes.
curl -s -m 5 -o nul https://api.nuget.org/v3/index.json 2>nul || set NUGET_ENHANCED_MAX_NETWORK_TRY_COUNT=1
if not exist artifacts mkdir artifacts
dotnet publish src\App -c Release --nologo -v quiet -clp:NoSummary >artifacts\build.log 2>&1 || goto failed
dotnet artifacts\publish\App\release\park.dll %*
exit /b

:failed
set text=artifacts\build.log
find "NU1301" %text% >nul && set text=scripts\texts\offline.txt

:tell
rem Terminals in China begin with another code page than these texts.
for /f "tokens=2 delims=:." %%c in ('chcp') do set codepage=%%c
chcp 65001 >nul
type %text%
chcp %codepage% >nul
rem Whoever came by a double click would see the window close.
pause
exit /b 1
