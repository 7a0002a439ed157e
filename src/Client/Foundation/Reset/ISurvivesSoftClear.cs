namespace Client;

/// <summary>Decides whether an object survives a return to the start scene. Objects without this interface don't.</summary>
public interface ISurvivesSoftClear
{
    bool HandleBySelf { get; }
}
