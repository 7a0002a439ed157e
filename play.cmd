@echo off
rem Builds and starts the game. "play --help" lists the options.
setlocal
cd /d "%~dp0"
set DOTNET_NOLOGO=1
set DOTNET_CLI_TELEMETRY_OPTOUT=1

set text=scripts\texts\no-sdk.txt
for /f "delims=." %%v in ('dotnet --list-sdks 2^>nul') do if %%v==10 set text=
if defined text goto message

echo Building the game ...
rem Don't retry downloads for minutes without a network connection. There is one if Windows uses a proxy or a package source answers.
set "online=%http_proxy%%https_proxy%%all_proxy%"
reg query "HKCU\Software\Microsoft\Windows\CurrentVersion\Internet Settings" /v ProxyEnable 2>nul | find "0x1" >nul && set online=1
if not defined online for /f "tokens=2" %%s in ('dotnet nuget list source --format short ^| find "http"') do curl -s -m 5 -o nul %%s 2>nul && set online=1
if not defined online set NUGET_ENHANCED_MAX_NETWORK_TRY_COUNT=1
if not exist artifacts mkdir artifacts
rem Newer SDKs may have new warnings, which must not stop players.
dotnet publish src\App -c Release -p:TreatWarningsAsErrors=false --nologo -v quiet -clp:NoSummary >artifacts\build.log 2>&1 || goto failed
dotnet artifacts\publish\App\release\park.dll %*
exit /b

:failed
set text=artifacts\build.log
find "NU1301" %text% >nul && set text=scripts\texts\offline.txt

:message
rem The texts are in UTF-8, but terminals usually start with another code page.
for /f "tokens=2 delims=:." %%c in ('chcp') do set codepage=%%c
chcp 65001 >nul
type %text%
chcp %codepage% >nul
rem After a double click, the window would close before the player can read the text.
pause
exit /b 1
