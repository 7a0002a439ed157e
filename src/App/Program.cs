using Drawing;
using Engine;

namespace App;

public static class Program
{
    public static int Main(string[] arguments)
    {
        using var world = new World();
        using var window = new GameWindow(world, new WindowSettings { Title = "星屿游苑" });
        using (world.Enter()) Workbench.ParkScene.Build();
        for (var i = 0; i < 60; i++) window.RunFrame();
        var watch = System.Diagnostics.Stopwatch.StartNew();
        for (var i = 0; i < 200; i++) window.RunFrame();
        Console.WriteLine(watch.ElapsedMilliseconds / 200.0 + " ms " + window.Renderer);
        window.SavePicture("/tmp/first.png");
        return 0;
    }
}
