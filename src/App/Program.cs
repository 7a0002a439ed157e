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
        Raylib_cs.Raylib.SetTargetFPS(1000);
        for (var i = 0; i < 150; i++) window.RunFrame();
        for (var round = 0; round < 4; round++)
        {
            if (round == 1) window.NoUi = true;
            if (round == 2) window.scene.NoShadows = true;
            if (round == 3) window.scene.NoColor = true;
            var watch = System.Diagnostics.Stopwatch.StartNew();
            var bytes = GC.GetAllocatedBytesForCurrentThread();
            for (var i = 0; i < 100; i++) window.RunFrame();
            Console.WriteLine($"{round} {watch.ElapsedMilliseconds / 100.0} ms {window.Renderer} calls {window.scene.DrawCalls} bytes {(GC.GetAllocatedBytesForCurrentThread() - bytes) / 100}");
        }
        window.NoUi = window.scene.NoShadows = window.scene.NoColor = false;
        window.SavePicture("/tmp/first.png");
        return 0;
    }
}
