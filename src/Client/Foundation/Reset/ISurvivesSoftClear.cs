namespace Client;

/// <summary>Says whether a held object outlives a soft clear. Those that don't say so go.</summary>
public interface ISurvivesSoftClear
{
    bool HandleBySelf { get; }
}
