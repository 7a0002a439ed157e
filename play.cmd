@echo off
rem Builds what has changed and starts the game. "play --help" lists its options.
where dotnet >nul 2>nul || (echo The game is built with the .NET SDK 10. Get it from https://dotnet.microsoft.com/download & exit /b 1)
dotnet build "%~dp0src\App" -c Release -nologo -v quiet || exit /b 1
dotnet "%~dp0artifacts\bin\App\release\park.dll" %*
