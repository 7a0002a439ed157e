namespace Client;

/// <summary>How somebody sits on what carries them.</summary>
public enum SittingPose
{
    Standing,
    Sitting,
    Riding,
    Lying,
}
