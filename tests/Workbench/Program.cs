using Drawing;
using Engine;
using Workbench;

// Opens a window that shows what the engine can do: dotnet run -c Release --project tests/Workbench -- [quality, 0 to 5]
using var world = new World();
using var _ = world.Enter();
world.Log.Written += line => Console.Error.WriteLine($"{line.Kind} {line.Text}");
world.Assets.ErrorFound += error => Console.Error.WriteLine(error);
world.Assets.Add(new FolderSource("content"));
world.Assets.Add(new FolderSource(Path.Combine(AppContext.BaseDirectory, "Content")));
using var window = new GameWindow(
    world,
    new WindowSettings
    {
        Title = "Workbench", Quality = args is [var quality] ? int.Parse(quality, System.Globalization.CultureInfo.InvariantCulture) : null
    });
WorkbenchScene.Build();
WorkbenchScene.AddUi();
while (window.TryRunFrame()) { }
