@echo off
rem Builds and starts the game. "play --help" lists what it takes.
cd /d "%~dp0"
where dotnet >nul 2>nul || (echo The .NET SDK 10 is missing. Get it from https://dotnet.microsoft.com/download. & exit /b 1)
dotnet publish src\App -c Release --nologo -v quiet -clp:NoSummary || exit /b 1
dotnet artifacts\publish\App\release\park.dll %*
