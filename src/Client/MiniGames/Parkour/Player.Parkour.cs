using RunnerColor = DefProto.Color;

namespace Client;

/// <summary>Shows a runner's colour, red or blue, with sparkles at their feet during a parkour race.</summary>
public abstract partial class Player
{
    private const string RedSparkle = "Assets/Art_Demo/Environment/Parkour/Effects/SparkleRed.prefab";
    private const string BlueSparkle = "Assets/Art_Demo/Environment/Parkour/Effects/SparkleBlue.prefab";

    private RunnerColor? runnerColor;

    public void ShowParkourMatchEffect(RunnerColor color)
    {
        runnerColor = color;
        ShowOrRemoveEffect(RedSparkle, color != RunnerColor.Cblue, avatarFootObj);
        ShowOrRemoveEffect(BlueSparkle, color == RunnerColor.Cblue, avatarFootObj);
    }
}
