namespace Client;

/// <summary>The posture of a character on a seat or a ride.</summary>
public enum SittingPose
{
    Standing,
    Sitting,
    Riding,
    Lying,
}
